// PDF names and keys as atoms. Each name stands here once: Filter_K is the atom of "Filter", and passes for
// an Atom wherever one is wanted. The host is asked at the first use and never again.
#pragma once

#include "host/api/core.h"

struct CLazyAtom {
  Atom atom = kNoAtom;
  const char* name = nullptr;

  Atom lookUpAtom() { return atom = hostCore_AtomFromString(name); }
  operator Atom() { return atom == kNoAtom ? lookUpAtom() : atom; }
};

#define LAZY_ATOM(global, name) inline constinit CLazyAtom global##_K{kNoAtom, name};

// clang-format off
#define NAMES(X) \
  X(A) X(AA) X(AB) X(Action) X(AIS) X(All) X(AlternateImages) X(Annot) X(Annotation) X(Annots) X(AP) \
  X(Art) X(ArtBox) X(AS) X(Ascent) X(Attestation) X(Attr) X(Author) X(B) X(Base) X(BaseEncoding) \
  X(BaseFont) X(BBox) X(BC) X(BG) X(BitsPerComponent) X(BitsPerSample) X(Bl) X(BleedBox) X(Blur) X(BM) \
  X(Border) X(BPC) X(BrisvaleCommentingAllowed) X(BrisvaleDynamicDoc) X(BS) X(Btn) X(ByteRange) X(C) X(CA) \
  X(ca) X(Calculate) X(CapHeight) X(Caret) X(Catalog) X(Certs) X(CFURLRef) X(CFURLRefRec) X(Ch) X(Changes) \
  X(children) X(CIDFontType0) X(CIDFontType2) X(CIDInit) X(CIDSystemInfo) X(Circle) X(Close) X(CMap) \
  X(CMapName) X(CO) X(CoBO) X(Collection) X(ColorSpace) X(ContactInfo) X(Contents) X(ControlsStrings) \
  X(CoOb) X(Coords) X(Count) X(Cour) X(Courier) X(CreationDate) X(CRLs) X(CropBox) X(CS) X(Cstring) \
  X(CWRptGS) X(D) X(DA) X(Data) X(DC) X(Decode) X(DecodeParams) X(DecodeParms) X(default1) X(default2) \
  X(DefaultNoteText) X(DescendantFonts) X(Descent) X(Dest) X(DestroyFlag) X(Dests) X(DevDepGS_BG) \
  X(DevDepGS_FL) X(DevDepGS_HT) X(DevDepGS_OP) X(DevDepGS_TR) X(DevDepGS_UCR) X(DeviceCMYK) X(DeviceGray) \
  X(DeviceRGB) X(Dialogs) X(Differences) X(DigestLocation) X(DigestMethod) X(DigestValue) X(DIPath) \
  X(DocCertifiedStatus) X(DocMDP) X(DocSignatureStatus) X(DocTimeStamp) X(Domain) X(DP) X(DR) X(DS) X(DSS) \
  X(DV) X(DW) X(E) X(EF) X(EmbeddedFiles) X(Encoding) X(Encodings) X(Encrypt) X(endNoteToolsGroup) X(Euro) \
  X(EWHFileSys) X(Exclude) X(Extensions) X(ExternalOPIdicts) X(ExternalRefXobjects) X(ExternalStreams) \
  X(ExtGState) X(F) X(FDecodeParams) X(FDecodeParms) X(Ff) X(FFilter) X(FieldMDP) X(Fields) \
  X(FileAttachment) X(Filter) X(First) X(FirstChar) X(Flags) X(FlateDecode) X(Fo) X(Focus) \
  X(FolderPathName) X(Font) X(FontBBox) X(FontDescriptor) X(FontFamily) X(FontFile) X(FontFile2) \
  X(FontFile3) X(FontName) X(Fonts) X(FontStretch) X(FontWeight) X(Form) X(Format) X(FormType) X(FreeText) \
  X(FRM) X(FS) X(FSRef) X(FSRefWithCFStringRefRec) X(FSSpec) X(FT) X(Function) X(FunctionType) X(GoTo) \
  X(GoToR) X(GoToRemoteActions) X(Group) X(H) X(HandlerWarning) X(HeBO) X(Height) X(HeiseiMin) X(Helv) \
  X(Helvetica) X(HeOb) X(Hide) X(HideAnnotationActions) X(Highlight) X(HyGo) X(HYGoThic) \
  X(HYGoThicDescendant) X(HySm) X(HYSMyeongJo) X(HYSMyeongJoDescendant) X(I) X(ID) X(Identity) X(Image) \
  X(ImageB) X(ImportData) X(Include) X(Info) X(Ink) X(ink) X(InkList) X(IRT) X(ItalicAngle) X(JavaScript) \
  X(JavaScriptActions) X(JS) X(K) X(KaGo) X(KaMi) X(Keystroke) X(Keywords) X(Kids) X(Lang) X(Last) \
  X(LastChar) X(Launch) X(LaunchActions) X(Legal) X(LegalAttestation) X(LegalAttestations) X(Length) \
  X(Limits) X(Line) X(Link) X(Location) X(Lock) X(M) X(MacRomanEncoding) X(MarkInfo) X(Mask) X(Matrix) \
  X(MaxLen) X(MCD) X(MCParents) X(MD5) X(MDP) X(MediaBox) X(Metadata) X(MHei) X(MHeiDescendant) X(MHeiMed) \
  X(MK) X(ModDate) X(MouseDown) X(MouseEnter) X(MouseExit) X(MouseUp) X(Movie) X(MovieActions) X(MR) \
  X(MSun) X(MSung) X(MSungDescendant) X(Multiply) X(MWFOForm) X(N) X(Name) X(Named) X(Names) \
  X(NeedAppearances) X(NeedsRendering) X(NewWindow) X(Next) X(NM) X(NonEmbeddedFonts) X(NonTerminalField) \
  X(Nums) X(O) X(ObjStm) X(OC) X(OCG) X(OCGs) X(OCMD) X(OCProperties) X(OCSPs) X(Off) X(OLE) X(Open) \
  X(OpenAction) X(Opt) X(OptionalContent) X(Ordering) X(Outlines) X(P) X(Page) X(PageFromAnnot) \
  X(PageLabels) X(PageLayout) X(PageMode) X(Pages) X(PaintType) X(Panose) X(Params) X(Parent) X(parent) \
  X(Pattern) X(PatternType) X(PC) X(PDF) X(PDFDocEncoding) X(Perms) X(PI) X(PO) X(Polygon) X(Polyline) \
  X(Popup) X(POSIXPath) X(Poster) X(Prev) X(PrinterMark) X(ProcSet) X(Product) X(Prop_Build) X(Properties) \
  X(PunchCard) X(PV) X(Q) X(QuadPoints) X(QuenForm) X(R) X(R0) X(R1) X(Range) X(RC) X(Reason) X(Reasons) \
  X(Rect) X(Reference) X(Registry) X(Rendition) X(RenditionActions) X(ResetForm) X(Resources) X(RGB) \
  X(RLStemp) X(Root) X(Rotate) X(RV) X(S) X(Screen) X(SetOCGState) X(SFReply) X(SHA1) X(SHA256) X(Shading) \
  X(ShadingType) X(Sig) X(SigFieldLock) X(SigFlags) X(SignTask) X(SigRef) X(Size) X(SMask) X(Solid) \
  X(Sound) X(SoundActions) X(Square) X(Squiggly) X(SR) X(Stamp) X(standardText) X(State) X(StemV) \
  X(StrikeOut) X(StructElem) X(StructTreeRoot) X(STSo) X(STSong) X(STSongDescendant) X(Style) X(SubFilter) \
  X(Subject) X(SubmitForm) X(Subtype) X(Supplement) X(SV) X(Symb) X(Symbol) X(T) X(TemplateHashDict) \
  X(TemplateInstantiated) X(Templates) X(Text) X(Thread) X(Threads) X(Thumb) X(TI) X(TiBI) X(TiBo) X(TiIt) \
  X(TilingType) X(TiRo) X(Title) X(TM) X(ToUnicode) X(TransformMethod) X(TransformParams) X(Transparency) \
  X(TrapNet) X(TreeView) X(TrimBox) X(TrueType) X(TU) X(TwoColumnLeft) X(Tx) X(Type) X(Type0) X(Type1) \
  X(U) X(UF) X(Underline) X(UniCNS) X(UniGB) X(UniJIS) X(UniKS) X(UR) X(UR3) X(URI) X(URIActions) \
  X(UserUnit) X(V) X(Validate) X(VERANE) X(Verane) X(VeraneTool) X(Version) X(ViewerPreferences) X(Volume) \
  X(VR0) X(VR1) X(VRI) X(VRx) X(VRy) X(VRz) X(W) X(WC) X(Widget) X(Width) X(Widths) X(WinAnsiEncoding) \
  X(WinCP1252) X(WP) X(WS) X(X) X(XFA) X(XHeight) X(XObject) X(XRef) X(XStep) X(YStep) X(ZaDb) \
  X(ZapfDingbats)
// clang-format on

#define X(name) LAZY_ATOM(name, #name)
NAMES(X)
#undef X
#undef NAMES

// Those whose atom is called otherwise.
LAZY_ATOM(CHSEncoding, "UniGB-UCS2-H")
LAZY_ATOM(CHTEncoding, "UniCNS-UTF16-H")
LAZY_ATOM(KOREncoding, "UniKS-UCS2-H")
LAZY_ATOM(KanjiEncoding, "UniJIS-UCS2-H")
LAZY_ATOM(filter_trkms, "Kelvo.TRKMS")
LAZY_ATOM(filter_trklite, "Kelvo.TRKLite")
LAZY_ATOM(filter_none, "Kelvo.NoHandler")
LAZY_ATOM(SignTaskPane, "Sign.html")
LAZY_ATOM(CoBl, "CoBo")
LAZY_ATOM(HeBl, "HeBo")
LAZY_ATOM(CourierBold, "Courier-Bold")
LAZY_ATOM(CourierOblique, "Courier-Oblique")
LAZY_ATOM(CourierBoldOblique, "Courier-BoldOblique")
LAZY_ATOM(HelveticaBold, "Helvetica-Bold")
LAZY_ATOM(HelveticaOblique, "Helvetica-Oblique")
LAZY_ATOM(HelveticaBoldOblique, "Helvetica-BoldOblique")
LAZY_ATOM(TimesRoman, "Times-Roman")
LAZY_ATOM(TimesBold, "Times-Bold")
LAZY_ATOM(TimesItalic, "Times-Italic")
LAZY_ATOM(TimesBoldItalic, "Times-BoldItalic")
LAZY_ATOM(KanjiGothic, "HeiseiKakuGo-W5-UniJIS-UCS2-H")
LAZY_ATOM(KanjiGothicDescendant, "HeiseiKakuGo-W5")
LAZY_ATOM(KanjiMincho, "HeiseiMin-W3-UniJIS-UCS2-H")
LAZY_ATOM(KanjiMinchoDescendant, "HeiseiMin-W3")
