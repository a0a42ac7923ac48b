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
  X(A) X(AA) X(Action) X(AIS) X(All) X(AlternateImages) X(Annot) X(Annotation) X(Annots) X(AP) X(Art) \
  X(AS) X(Ascent) X(Attestation) X(Attr) X(Author) X(B) X(Base) X(BaseEncoding) X(BaseFont) X(BBox) X(Bl) \
  X(Blur) X(BM) X(BrisvaleCommentingAllowed) X(BrisvaleDynamicDoc) X(BS) X(Btn) X(ByteRange) X(C) X(CA) \
  X(ca) X(Calculate) X(CapHeight) X(Caret) X(Catalog) X(CFURLRef) X(CFURLRefRec) X(Ch) X(Changes) \
  X(children) X(CIDFontType0) X(CIDSystemInfo) X(Circle) X(Close) X(CoBO) X(ColorSpace) X(ContactInfo) \
  X(Contents) X(CoOb) X(Cour) X(Courier) X(CreationDate) X(CropBox) X(Cstring) X(D) X(DA) X(Data) X(DC) \
  X(DecodeParams) X(default1) X(default2) X(DefaultNoteText) X(DescendantFonts) X(Descent) X(Dest) \
  X(DestroyFlag) X(DevDepGS_BG) X(DevDepGS_FL) X(DevDepGS_HT) X(DevDepGS_OP) X(DevDepGS_TR) \
  X(DevDepGS_UCR) X(DeviceRGB) X(Differences) X(DigestLocation) X(DigestMethod) X(DigestValue) X(DIPath) \
  X(DocCertifiedStatus) X(DocMDP) X(DocSignatureStatus) X(DP) X(DR) X(DS) X(DV) X(DW) X(E) \
  X(EmbeddedFiles) X(Encoding) X(Encodings) X(endNoteToolsGroup) X(EWHFileSys) X(Exclude) \
  X(ExternalOPIdicts) X(ExternalRefXobjects) X(ExternalStreams) X(ExtGState) X(F) X(FDecodeParams) X(Ff) \
  X(FFilter) X(FieldMDP) X(Fields) X(FileAttachment) X(Filter) X(FirstChar) X(Flags) X(FlateDecode) X(Fo) \
  X(Focus) X(FolderPathName) X(Font) X(FontBBox) X(FontDescriptor) X(FontName) X(Fonts) X(Form) X(Format) \
  X(FormType) X(FreeText) X(FRM) X(FS) X(FSRef) X(FSRefWithCFStringRefRec) X(FSSpec) X(FT) X(GoTo) \
  X(GoToR) X(GoToRemoteActions) X(H) X(HandlerWarning) X(HeBO) X(Height) X(Helv) X(Helvetica) X(HeOb) \
  X(Hide) X(HideAnnotationActions) X(Highlight) X(HyGo) X(HYGoThic) X(HYGoThicDescendant) X(HySm) \
  X(HYSMyeongJo) X(HYSMyeongJoDescendant) X(I) X(Identity) X(ImageB) X(ImportData) X(Include) X(Ink) \
  X(ink) X(InkList) X(ItalicAngle) X(JavaScript) X(JavaScriptActions) X(JS) X(K) X(KaGo) X(KaMi) \
  X(Keystroke) X(Keywords) X(Kids) X(LastChar) X(Launch) X(LaunchActions) X(Legal) X(LegalAttestations) \
  X(Length) X(Line) X(Link) X(Location) X(Lock) X(M) X(MacRomanEncoding) X(Matrix) X(MCD) X(MCParents) \
  X(MD5) X(MDP) X(MediaBox) X(MHei) X(MHeiDescendant) X(MHeiMed) X(MK) X(ModDate) X(MouseDown) \
  X(MouseEnter) X(MouseExit) X(MouseUp) X(Movie) X(MovieActions) X(MR) X(MSun) X(MSung) \
  X(MSungDescendant) X(Multiply) X(N) X(Name) X(Named) X(Names) X(NewWindow) X(NM) X(NonEmbeddedFonts) \
  X(NonTerminalField) X(O) X(Off) X(OLE) X(Open) X(Opt) X(OptionalContent) X(Ordering) X(Outlines) X(P) \
  X(Page) X(PageFromAnnot) X(PageLayout) X(Pages) X(PaintType) X(Panose) X(Params) X(Parent) X(parent) \
  X(Pattern) X(PatternType) X(PDF) X(PDFDocEncoding) X(Perms) X(Polygon) X(Polyline) X(Popup) \
  X(POSIXPath) X(Poster) X(PrinterMark) X(ProcSet) X(Product) X(Prop_Build) X(PunchCard) X(QuadPoints) \
  X(QuenForm) X(R) X(RC) X(Reason) X(Reasons) X(Rect) X(Reference) X(Registry) X(Rendition) \
  X(RenditionActions) X(ResetForm) X(Resources) X(RLStemp) X(Rotate) X(S) X(Screen) X(SetOCGState) \
  X(SFReply) X(SHA1) X(Sig) X(SigFieldLock) X(SigFlags) X(SignTask) X(SigRef) X(Size) X(Sound) \
  X(SoundActions) X(Square) X(Squiggly) X(SR) X(Stamp) X(standardText) X(StemV) X(StrikeOut) X(STSo) \
  X(STSong) X(STSongDescendant) X(Style) X(SubFilter) X(Subject) X(SubmitForm) X(Subtype) X(Supplement) \
  X(SV) X(Symb) X(Symbol) X(T) X(TemplateHashDict) X(TemplateInstantiated) X(Templates) X(Text) X(Thread) \
  X(Thumb) X(TI) X(TiBI) X(TiBo) X(TiIt) X(TilingType) X(TiRo) X(Title) X(ToUnicode) X(TransformMethod) \
  X(TransformParams) X(TrapNet) X(TreeView) X(TU) X(TwoColumnLeft) X(Tx) X(Type) X(Type0) X(Type1) X(U) \
  X(Underline) X(UR) X(UR3) X(URI) X(URIActions) X(V) X(Validate) X(VERANE) X(Verane) X(VeraneTool) \
  X(Version) X(ViewerPreferences) X(Volume) X(VR0) X(VR1) X(VRx) X(VRy) X(VRz) X(W) X(Widget) X(Width) \
  X(Widths) X(WinAnsiEncoding) X(WP) X(WS) X(X) X(XHeight) X(XObject) X(XStep) X(YStep) X(ZaDb) \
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
