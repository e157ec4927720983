import { html } from 'lit';
import { storage } from '#device/storage';
import { personName } from '#records/jobs/jobValues';
import { getBuffer } from '#session/codes';
import { current } from '#session/current';
import { dates } from '#session/formats/dates';
import { translate } from '#session/language/translation';
import type { Question } from '../question';

function columnOf(row: object, column = ''): string {
  const value = Object.hasOwn(row, column) && (row as Record<string, unknown>)[column];
  return value ? String(value) : '';
}

const placeholders = new Map<string, (column?: string) => string>([
  ['removal', (column) => personName(current.removal, columnOf(current.removal, column))],
  [
    'branch',
    (column) => {
      const branch = current.removal.rbrchdisplay || current.removal.rbrch;
      return branch ? columnOf(getBuffer('Branch', branch).record, column) : '';
    },
  ],
  ['today', () => dates.display(new Date())],
  // Nothing on the device counts these hours.
  ['totalhours', () => '0'],
]);

/** Fills in "{removal.rname}" and the like. What was filled in is not searched again. */
export const parseComments = (text: string): string =>
  text.replace(/\{([^}]*)\}/g, (_, name: string) => {
    const [source = '', column] = name.split('.');
    return placeholders.get(source.toLowerCase())?.(column) ?? name;
  });

/** The office breaks its lines in several ways. */
const linesOf = (text: string): string[] => text.split(/\r?\n|<\/?(?:br|div)\s*\/?>/i).filter((line) => line.trim());

const suggestions = new Map([
  ['Vehicle', 'loginVehicle'],
  ['User', 'loginUsername'],
]);

/** What stands in a question's control: its answer, or one that is offered and not stored until it is confirmed. */
export function controlValue({ code, row }: Question): string {
  if (code.cmethod === 'fill') return parseComments(code.ccomments);
  const { raanswer, radesc } = row.value;
  const key = suggestions.get(radesc);
  return raanswer || (key && storage.get(key)) || '';
}

const hasCommentBox = ({ code: { ckeyaction }, kind }: Question): boolean =>
  kind !== 'editor' && (ckeyaction === 'Yes' || ckeyaction.startsWith('Conditional'));

/** A comment that an answer demands always has its box, or the question could never be finished. */
export function shouldShowComment(question: Question): boolean {
  const wanted = /^Conditional \((.*)\)$/.exec(question.code.ckeyaction)?.[1];
  const isWanted = !!wanted && [wanted, translate(wanted)].includes(question.row.value.raanswer);
  return hasCommentBox(question) && (question.code.ckeyaction === 'Yes' || isWanted);
}

const inLines = (lines: readonly string[]) => lines.map((line) => html`<span>${line}</span>`);

const translatedLines = (text: string): string[] => linesOf(text).map((line) => translate(line));

export const questionLines = ({ row }: Question) => inLines(translatedLines(row.value.radesc));

/** Translated before names and dates are filled in: no list of words has those. */
const helpLines = (text: string): string[] => translatedLines(text).flatMap((line) => linesOf(parseComments(line)));

export function questionHelp({ code, kind }: Question) {
  if (!code.ccomments || kind === 'valuation' || code.cmethod === 'fill') return '';
  return html`<p class="questionHelp">${inLines(helpLines(code.ccomments))}</p>`;
}
