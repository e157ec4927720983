import { code } from '#records/codes/code';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { measures } from '#session/formats/measures';
import { translate } from '#session/language/translation';
import { decodeNote } from '#values/text/notes';

function paragraphToHtml(text: string, branchName: string): string {
  return decodeNote(text.replace(/&amp;?/g, '&'))
    .replace('<Date>', dates.format(undefined, dates.displayFormat().replace('YYYY', 'YY')))
    .replace('<Time>', `<time>${measures.displayTime(dates.toShortTime())}</time>`)
    .replace('<Branch Name>', () => (branchName || '<Branch Name>').replaceAll('<', '&lt;'))
    .replace(/\r?\n/g, '<br>');
}

/** The code of an opening or closing text ends with the name of its report, such as "TavuReportOpeningQuotation". */
function elementIdOf(paragraphCode: string, reportName: string): string | undefined {
  const elementId = ['TavuReportOpening', 'TavuReportClosing'].find((id) => paragraphCode.startsWith(id));
  if (!elementId) return paragraphCode;
  return paragraphCode === elementId + reportName ? elementId : undefined;
}

/**
 * Returns HTML by the ID of the element that shows it. Always render the HTML with `richText`, because it may contain
 * scripts.
 */
export async function readParagraphs(reportName = ''): Promise<Map<string, string>> {
  const { cdesc: branchName } = getBuffer('Branch', current.user.cbranch).record;
  const paragraphs = new Map<string, string>();
  for (const { ccode: paragraphCode, ccomments: text } of await code.getByType('Paragraph')) {
    const elementId = elementIdOf(paragraphCode, reportName);
    if (elementId) paragraphs.set(elementId, paragraphToHtml(translate(text), branchName));
  }
  return paragraphs;
}
