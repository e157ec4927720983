import { isOtherVisit, ofVisit } from '#records/diary/movedVisits';

type Row = Readonly<Record<string, string>>;

/** What was entered here of an entry's visit on another day than that on which the office has it now. */
export const leftBehind = (table: string, own: Row, received: Row, edited: ReadonlySet<string>): string[] =>
  table === 'Diary' && isOtherVisit(own, received) && !edited.has('dddateiso')
    ? ofVisit.filter((column) => edited.has(column))
    : [];

const ofWork = ['rcstart', 'rcfinish', 'rcbreaks', 'rcact'];

/** Hours count for the day on which somebody has worked them, wherever the office has moved their line meanwhile. */
export function dayOfWork(table: string, own: Row, received: Row, entered: ReadonlySet<string>): Row {
  const { rcdate = '', rcdateiso = '' } = own;
  const isMoved = table === 'Remcost' && received.rcdateiso && rcdateiso && !entered.has('rcdateiso');
  return isMoved && ofWork.some((column) => entered.has(column) && own[column]) ? { rcdate, rcdateiso } : {};
}
