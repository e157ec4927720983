import { code } from '#records/codes/code';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';

/** The office's markup, with its placeholders filled. It is not clean yet. */
function paragraphText(text: string, branch: string): string {
  return decodeNote(text.replace(/&amp;?/g, '&'))
    .replace('<Date>', dates.format(undefined, dates.displayFormat().replace('YYYY', 'YY')))
    .replace('<Time>', `<time>${measures.displayTime(dates.toShortTime())}</time>`)
    .replace('<Branch Name>', () => (branch || '<Branch Name>').replaceAll('<', '&lt;'))
    .replace(/\r?\n/g, '<br>');
}

/** An opening and a closing belong to the one report whose name follows. */
function targetOf(ccode: string, rpname: string): string | undefined {
  const holder = ['TavuReportOpening', 'TavuReportClosing'].find((id) => ccode.startsWith(id));
  if (!holder) return ccode;
  return ccode === holder + rpname ? holder : undefined;
}

/** The office's texts, by the id of the element that each fills. */
export async function readParagraphs(rpname = ''): Promise<Map<string, string>> {
  const branch = getBuffer('Branch', current.user.cbranch).record.cdesc;
  const paragraphs = new Map<string, string>();
  for (const { ccode, ccomments } of await code.getByType('Paragraph')) {
    const target = targetOf(ccode, rpname);
    if (target) paragraphs.set(target, paragraphText(translate(ccomments), branch));
  }
  return paragraphs;
}
