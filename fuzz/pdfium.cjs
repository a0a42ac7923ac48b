// Draws documents as Chrome shows them, many by one process. Each line that it reads is the path of a file. It
// answers with a line that says how many bytes follow, and then the pages, as pdftoppm -r 36 would give them.
const {PDFiumLibrary} = require('@hyzyla/pdfium');
const {readFileSync} = require('fs');
const {createInterface} = require('readline');

function toPixmap({width, height, data}) {
  const colours = Buffer.alloc(3 * width * height);
  for (let from = 0, to = 0; to < colours.length; ++from)
    if (from % 4 !== 3) colours[to++] = data[from];
  return Buffer.concat([Buffer.from(`P6\n${width} ${height}\n255\n`), colours]);
}

async function draw(library, path) {
  const document = await library.loadDocument(readFileSync(path));
  const pages = [];
  const asItIs = async (picture) => picture.data;
  for (const page of document.pages())
    pages.push(toPixmap(await page.render({scale: 0.5, renderFormFields: true, render: asItIs})));
  document.destroy();
  return Buffer.concat(pages);
}

(async () => {
  let library = await PDFiumLibrary.init();
  for await (const path of createInterface({input: process.stdin})) {
    let pages = Buffer.alloc(0);
    try {
      pages = await draw(library, path);
    } catch {  // it may have left anything behind
      library = await PDFiumLibrary.init();
    }
    process.stdout.write(`${pages.length}\n`);
    process.stdout.write(pages);
  }
})();
