// Draws documents as browsers and the newest MuPDF show them, many by one process. Each line that it reads is the path
// of a file. It answers with a line of JSON that says how many bytes come from each reader that Node finds, and then
// with these: the pages, as pdftoppm -r 36 would give them.
const {readFileSync} = require('fs');
const {dirname} = require('path');
const {createInterface} = require('readline');

// The data may also say how opaque each pixel is.
function toPixmap({width, height, data}) {
  const colours = Buffer.alloc(3 * width * height), isOpaque = data.length === colours.length;
  for (let from = 0, to = 0; to < colours.length; ++from)
    if (isOpaque || from % 4 !== 3) colours[to++] = data[from];
  return Buffer.concat([Buffer.from(`P6\n${width} ${height}\n255\n`), colours]);
}

// Each answers what draws the pages of a file.
const starts = {
  async PDFium() {
    const library = await require('@hyzyla/pdfium').PDFiumLibrary.init();
    const options = {scale: 0.5, renderFormFields: true, render: async (picture) => picture.data};
    return async function*(bytes) {
      const document = await library.loadDocument(bytes);
      for (const page of document.pages()) yield toPixmap(await page.render(options));
      document.destroy();
    };
  },

  async 'pdf.js'() {
    const path = require.resolve('pdfjs-dist/legacy/build/pdf.mjs'), {getDocument} = await import(path);
    const standardFontDataUrl = `${dirname(path)}/../../standard_fonts/`;
    const options = {verbosity: 0, standardFontDataUrl, disableFontFace: true};
    return async function*(bytes) {
      const task = getDocument({data: new Uint8Array(bytes), ...options});
      try {
        const document = await task.promise;
        for (let number = 1; number <= document.numPages; ++number) {
          const page = await document.getPage(number), viewport = page.getViewport({scale: 0.5});
          const size = [Math.round(viewport.width), Math.round(viewport.height)];
          const {canvas, context} = document.canvasFactory.create(...size);
          await page.render({canvas, canvasContext: context, viewport}).promise;
          yield toPixmap(context.getImageData(0, 0, ...size));
        }
      } finally {
        await task.destroy();
      }
    };
  },

  async 'newest MuPDF'() {
    const {ColorSpace, Document, Matrix} = await import(require.resolve('mupdf'));
    return async function*(bytes) {
      const document = Document.openDocument(bytes, 'application/pdf');
      for (let number = 0; number < document.countPages(); ++number) {
        const picture = document.loadPage(number).toPixmap(Matrix.scale(0.5, 0.5), ColorSpace.DeviceRGB, false, true);
        yield toPixmap({width: picture.getWidth(), height: picture.getHeight(), data: picture.getPixels()});
        picture.destroy();
      }
      document.destroy();
    };
  },
};

(async () => {
  console.log = console.warn = console.error = () => {};
  const readers = {};
  for (const name in starts) readers[name] = await starts[name]().catch(() => null);
  for await (const path of createInterface({input: process.stdin})) {
    const bytes = readFileSync(path), lengths = {}, drawn = [];
    for (const name in readers) {
      if (!readers[name]) continue;  // it isn't installed
      const pages = [];
      try {
        for await (const page of readers[name](bytes)) pages.push(page);
      } catch {  // it may have left anything behind
        readers[name] = await starts[name]();
      }
      lengths[name] = pages.reduce((sum, page) => sum + page.length, 0);
      drawn.push(...pages);
    }
    process.stdout.write(JSON.stringify(lengths) + '\n');
    process.stdout.write(Buffer.concat(drawn));
  }
})();
