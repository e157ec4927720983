import type { Code, Rating } from '#database/rows';
import { LOCAL_ONLY } from '#database/writing/changeLog';
import { storage } from '#device/storage';
import { bb } from '#session/bb';
import { getBuffer, hasListItem } from '#session/codes';
import { dates } from '#session/formats/dates';
import { varcheck } from '#values/varcheck';
import { type FilterRule, type FilterValues, noCondition } from '../base/filter';
import { createRecordModule } from '../base/record';
import { updateTask } from '../items/dailyTasks';
import { answerMeaningOf } from './answerMeaning';

/** Further copies of a day's review carry a suffix behind the date: `sw` reads them along. */
const reviewKey: FilterRule<'Rating'> = (val, { sw, rpidnumber }) =>
  sw === true && varcheck.isValid(rpidnumber)
    ? { name: 'rpidnumber', op: 'sw', val: rpidnumber }
    : { name: 'rpidnumber', op: 'eq', val };

/** Who names a row or a diary entry says himself what he wants. */
const isNamed = (filter: FilterValues): boolean =>
  ['mid', 'rowid', 'raid', 'tid', 'ddid'].some((key) => varcheck.isValid(filter[key]));

const ratingTable = createRecordModule('Rating', {
  label: 'Review',
  key: 'raid',
  filter: {
    rowid: 'rowid',
    rp: reviewKey,
    rpidnumber: reviewKey,
    sw: noCondition,
    type: ['in', 'ratype'],
    typesw: ['sw', 'ratype'],
    code: 'racode',
    ddid: 'ddid',
    rcid: 'rcid',
    riid: 'riid',
    inid: 'inid',
    date: 'radate',
    answer: (answer) => (answer === 'Incomplete' ? { name: 'raanswer', op: 'eq' } : undefined),
  },
  synonyms: [['mid', 'rowid', 'raid']],
  implicitCondition: (filter) =>
    isNamed(filter) || bb.get('isDiary') === true ? undefined : { name: 'ddid', op: 'eq' },
  dateField: 'radateiso',
  sort: { order: 'intSort', intSort: 'rasort' },
});

/** The review to be created: whose it is, and which questions suit it. */
export interface RatingRequest {
  /** The key: a job's number, or a day. */
  rpidnumber?: string;
  /** The job type. */
  type?: string;
  /** A branch, or several with commas between. */
  branch?: string;
  extype?: string;
  /** The diary action. */
  action?: string;
  ddid?: string;
  riid?: string;
  inid?: string;
  payid?: string;
  date?: string;
  dateiso?: string;
  user?: string;
  guid?: string;
}

/** One record asks for the answers of a review, and for their creation when there are none. */
type RatingWrapper = ReturnType<typeof ratingTable.wrapper> & RatingRequest;

/** An empty list speaks of everything, and so does a request that does not say. */
const suits = (list: string, items = ''): boolean =>
  !list || !items || items.split(',').some((item) => hasListItem(list, item));

const isAsked = (code: Code, { branch, type, extype, action }: RatingRequest): boolean =>
  suits(code.cbranches, branch) &&
  suits(code.cdomtypes, type) &&
  !(code.cextypes && extype && hasListItem(code.cextypes, extype)) &&
  suits(code.cactions, action);

/**
 * Creates the unanswered rows of a review from its question codes. The office hears of them with the first answer: a
 * colleague may begin the same review. Conditional questions come later, with `force`, when the answer that they depend
 * on has been given.
 */
function add(type: string, request: RatingRequest, codes: readonly Code[], force = false): Promise<number[]> {
  const ratime = dates.toLongTime();
  const asked = codes.filter(
    (code) => code.cdefault === type && (force || !code.ccondparent) && isAsked(code, request),
  );
  return ratingTable.save(
    asked.map((code) => ({
      rpidnumber: request.rpidnumber,
      radate: request.date,
      radateiso: request.dateiso,
      riid: request.riid,
      inid: request.inid,
      raentby: request.user,
      ddid: request.ddid,
      rabrch: request.branch,
      payid: request.payid,
      raguid: request.guid,
      racode: code.ccode,
      radesc: code.cdesc,
      rasort: code.csort,
      ratype: code.cdefault,
      raparent: code.cex,
      raanswer: code.cprogram === 'vehicle' ? (storage.get('loginVehicle') ?? '') : '',
      ratime,
      ...(!force && { rasyncstatus: LOCAL_ONLY }),
    })),
    { bypass: !force },
  );
}

export const isLocalOnly = ({ rasyncstatus }: Rating): boolean => rasyncstatus === LOCAL_ONLY;

/** Stores what is still being typed. Of a review that the office has not heard of, it hears with the first whole answer. */
const savePartialAnswer = (row: Rating, typed: Partial<Rating>): Promise<number[]> =>
  ratingTable.save([{ tableID: row.tableID, ...typed }], { bypass: isLocalOnly(row) });

/** Saves answers to these rows of a review. With the first of them, all rows go to the office. */
function answer(rows: readonly Rating[], changes: readonly (Partial<Rating> & Pick<Rating, 'tableID'>)[]) {
  const untold = new Map(rows.filter(isLocalOnly).map(({ tableID, rpidnumber }) => [tableID, { tableID, rpidnumber }]));
  const others = [...untold.values()].filter(({ tableID }) => !changes.some((change) => change.tableID === tableID));
  const told = { rasyncstatus: '', _isNewForOffice: true };
  return ratingTable.save(
    [...changes, ...others].map((row) => ({
      ...row,
      ...(untold.has(row.tableID) && { ...untold.get(row.tableID), ...told }),
    })),
  );
}

type Answer = Partial<Rating> | null | undefined;

const questionOf = (row: Answer) => getBuffer('Rating', row?.racode ?? '').record;

/** False while the answer still needs a comment. */
function testConditional(row: Answer): boolean {
  const needsComment = !!row && questionOf(row).ckeyaction === `Conditional (${row.raanswer ?? ''})`;
  return !needsComment || varcheck.isValid(row.racomments);
}

/** Headings and the like stand among the questions without being any. */
const testAnswerable = (row: Answer): boolean => answerMeaningOf(questionOf(row).cex).isQuestion;

/** The amount that an answer carries behind its last "$"; empty when there is none. */
function parseAnswer(row: Answer): string {
  const amount = row?.raanswer?.split('$').at(-1) ?? '';
  return varcheck.isNum(amount) ? amount : '';
}

/** Counts the answers of a review type; one that is answered whole is done as a task of the day too. */
async function getSummary(type: string) {
  const rows = type ? await ratingTable.get({ type }, { fields: ['tableID', 'raanswer'] }) : [];
  const unanswered = rows.filter(({ raanswer }) => !raanswer).length;
  if (rows.length && !unanswered) await updateTask(type, dates.toDefault(dates.workDay()));
  return { Type: type, Questions: rows.length, Answered: rows.length - unanswered, Unanswered: unanswered };
}

/** The answers of reviews: one row for each question. */
export const rating = {
  ...ratingTable,
  add,
  savePartialAnswer,
  answer,
  testConditional,
  testAnswerable,
  parseAnswer,
  // Offered by name; the app itself has no caller.
  wrapper: (given?: RatingWrapper): RatingWrapper => ({ ...given }),
  getByType: (type: string) => ratingTable.get({ type }),
  getSummary,
};
