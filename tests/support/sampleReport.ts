/*
 * Builds an inventory report as one lit template, which can be shown in the document or written to
 * a PDF. `report` puts the header, table, terms, signature and footer together, with or without
 * the content that is hard to print. `renderOnScreen` adds it to the body, but no styles, so a
 * caller that wants the look of the PDF must add `style` itself. `saveAsPdf` passes `style` along
 * and names the header and footer by the ids that `report` gives them, so these must change
 * together.
 */
import { html, render } from 'lit';
import { exportToPdf, type PdfExportParams } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';

export { file } from '#records/files/file';

/*
 * A report with every kind of content that the PDF writer knows. Journeys print it inside the running app, through
 * `appModules`.
 */

export const style = `
  #sample { font-size: 14px; background: white }
  #sample h1 { font-size: 28px; color: #0f3d66 }
  #sample h2 { margin: 18px 0 6px; color: #0f3d66; border-bottom: 2px solid }
  #sample table { width: 100%; border-collapse: collapse }
  #sample :is(td, th) { padding: 5px 8px; border-bottom: 1px solid #d5dde4; text-align: left }
  #sample tbody tr:nth-child(10n) { background: #eef2f5 }
  #sample :is(ul, ol) { padding-left: 30px; list-style: revert }
  #sample .label::after { content: ":" }
  #sample .prevent-split { margin-top: 12px; padding: 12px; border: 1px dashed #b3261e; border-radius: 10px }
  #sample .short { width: 150px; overflow: hidden; white-space: nowrap; text-overflow: ellipsis }
  .signed { display: block; width: 100%; height: 70px; object-fit: contain; border-bottom: 1px solid black }`;

/**
 * Expects a canvas without a size of its own, which is 300 by 150 pixels, so that the background
 * covers all of it. Returns the same canvas, so that a caller can go on with it in one expression.
 */
function drawCurve(canvas: HTMLCanvasElement, background: string): HTMLCanvasElement {
  const context = canvas.getContext('2d')!;
  context.fillStyle = background;
  context.fillRect(0, 0, 300, 150);
  context.lineWidth = 4;
  // "S" mirrors the last control point: 90,150 around 130,70 gives 170,-10, so the two halves join
  // without a corner.
  context.stroke(new Path2D('M20 120 C60 0 90 150 130 70 S200 130 280 50'));
  return canvas;
}

/**
 * A data URL holds the whole picture, so nothing is fetched for it. A browser that can't write the
 * type gives a PNG instead.
 */
const picture = (type: string, background: string) =>
  drawCurve(document.createElement('canvas'), background).toDataURL(type);
/**
 * The colour #0000 is fully transparent, so the PNG has just the line, and the page shows through.
 */
const signature = (signer: string) =>
  html`<div><img class="signed" src=${picture('image/png', '#0000')} />${signer} Signature</div>`;

/**
 * The index starts at 0, so Item1, Item8 and Item15 are scratched and the rows between them worn.
 * Item26 has a volume of 0.25.
 */
const inventoryRow = (_: unknown, index: number) =>
  html`<tr><td>Item${index + 1}</td><td>Sofa, three seats</td><td>${index % 7 ? 'Worn' : 'Scratched left side'}</td><td>Wrap (2)</td><td>1</td><td>${(index / 100).toFixed(2)}</td></tr>`;

/** All this is difficult to print. The pictures on another server must not be fetched. */
const difficultContent = () => html`
  <p>Łukasz Żółć, <b>Ελένη</b>, <i>Дмитрий</i>, <u>underlined</u> <s>struck</s> m<sup>3</sup></p>
  <p>مرحبا بالعالم 12</p><p>Box 箱子</p>
  <p style="text-align: justify">${'The goods travel at the risk of their owner, unless the office has confirmed otherwise. '.repeat(4)}</p>
  <ol><li>First</li><li>Second<ul><li style="text-transform: uppercase; letter-spacing: 2px">inner</li></ul></li></ol>
  <p><span class="label">Packer</span> <input .value=${'Typed by hand'} /> <input type="checkbox" .checked=${true} />
    <input type="checkbox" /> <select><option>No</option><option selected>Chosen</option></select></p>
  <p class="short">A remark that is far too long for its column</p>
  <p class="detailsHide">Secret</p><p hidden style="display: block">Secret</p>
  <img src=${picture('image/jpeg', '#9cf')} /> <img src=${picture('image/webp', '#fc9')} height="80" />
  <img src="/include/tavu.svg" width="60" /> <canvas style="height: 60px"></canvas>
  <img src="data:image/png;base64,broken" /> <img src="http://outside.example/a.png" />
  <p style="background: url(http://outside.example/b.png)">End of the opening</p>`;

/**
 * With a `rowCount` of 0, the table keeps its head and has an empty body. The terms are 32 lines
 * in one block: the first, 30 in the middle and the last.
 */
export const report = (rowCount: number, isPlain = false) => html`
  <div id="sample">
    <div id="TavuReportHeader"><b>Lantern Removals</b><br />1 Depot Way</div>
    <h1>Inventory Listing</h1>
    ${isPlain ? '' : difficultContent()}
    <h2>Inventory</h2>
    <table>
      <thead><tr><th>No.</th><th>Description</th><th>Condition</th><th>Packing</th><th>Qty</th><th>m³</th></tr></thead>
      <tbody>${Array.from({ length: rowCount }, inventoryRow)}</tbody>
    </table>
    <div class="prevent-split">Terms begin${Array.from({ length: 30 }, () => html`<br />and go on`)}<br />Terms end</div>
    <h2 class="signatureAreaLabel">Signed for</h2>
    <div class="signatureArea">${signature('Body')}</div>
    <div id="TavuReportFooter">Thank you<br />for &lt;moving&gt;</div>
  </div>`;

export function renderOnScreen(rowCount: number, isPlain = false): Element {
  const container = document.body.appendChild(document.createElement('div'));
  render(report(rowCount, isPlain), container);
  // Markup can't contain what is drawn on a canvas, so this has to follow `render`. A plain report
  // has no canvas, and the loop does nothing.
  for (const canvas of container.querySelectorAll('canvas')) drawCurve(canvas, '#cfc');
  // This is the `#sample` element, without the container around it.
  return container.firstElementChild!;
}

/** Returns the row of the file, or undefined if the PDF couldn't be written. */
export const saveAsPdf = (content: PdfExportParams['content'], options: Partial<PdfExportParams> = {}) =>
  exportToPdf({
    content,
    styles: ['@import "http://outside.example/c.css";', style],
    desc: 'Inventory: Listing',
    template: reportExporttoPDFTemplate([signature('Client'), signature('Crew')]),
    headerID: 'TavuReportHeader',
    footerID: 'TavuReportFooter',
    headerfooter: 'Both',
    ...options,
  }).then((savedFiles) => savedFiles?.[0]);
