/*
 * Builds the shell that the website's pages share: head, styles, a header with the title, and the
 * content below it. A page hands in a plain title and two pieces of finished markup, and gets back
 * the whole document as a string.
 */
import { html, Markup } from './html';

/**
 * The 480px in the header is half the width of main, so both texts start at the same edge: in a
 * window of 1400px, 700 - 480 = 220px from the left. The -20px of the first column cancels the
 * side padding of section, so the column sticks to its edge while a wide table scrolls. tr:target
 * marks the row whose id stands after # in the address.
 */
const style = new Markup(`
body { margin: 0; background: #eef2f5; color: #16222e; font: 17px/1.5 system-ui, sans-serif; }
header { padding: 20px max(20px, 50vw - 480px); background: #0f3d66; color: #fff; }
header a { color: #fff; }
h1 { margin: 0; font-size: 26px; }
h2 { margin: 0 0 8px; font-size: 20px; }
p { margin: 4px 0; }
main { display: grid; gap: 20px; max-width: 960px; margin: 20px auto; padding: 0 20px; }
section { padding: 16px 20px; border: 1px solid #d5dde4; border-radius: 12px; background: #fff; overflow: auto; }
a { color: #0b66c3; }
small, time { color: #566675; font-size: 15px; }
ul { margin: 0; padding: 0; list-style: none; }
li { padding: 8px 0; border-top: 1px solid #d5dde4; }
li:first-child { border: 0; }
.tables { columns: 280px; }
.tables li { display: flex; justify-content: space-between; border: 0; break-inside: avoid; }
button { min-height: 48px; margin: 4px 4px 4px 0; padding: 8px 16px; border: 1px solid #0b66c3; border-radius: 10px;
  background: #fff; color: #0b66c3; font: inherit; font-weight: 600; cursor: pointer; }
button[aria-pressed=true] { background: #0b66c3; color: #fff; }
table { border-collapse: collapse; font-size: 15px; }
th, td { max-width: 260px; padding: 6px 12px; border-bottom: 1px solid #d5dde4; text-align: left;
  overflow: hidden; text-overflow: ellipsis; white-space: nowrap; }
th:first-child, td:first-child { position: sticky; left: -20px; background: #fff; }
tr:target { background: #fff1d9; }
label { display: block; margin: 8px 0; }
input, select, textarea { display: block; box-sizing: border-box; width: 100%; padding: 10px; font: inherit; }
.letter { white-space: pre-wrap; }
.wide { max-width: none; }
`);

export const officePage = (title: string, subtitle: Markup, content: Markup): string =>
  html`<!DOCTYPE html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${title}</title>
<link rel="icon" href="/include/tavu.svg">
<style>${style}</style>
</head>
<body>
<header><h1>${title}</h1>${subtitle}</header>
${content}
</body>
</html>`.text;
