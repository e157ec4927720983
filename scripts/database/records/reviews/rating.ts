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

/*
 * A review is a list of questions that the crew or the customer answers, such as the check of a vehicle. The table
 * `Rating` has a row for each question of a review, with its answer. The questions themselves are codes of the office.
 */

/**
 * Finds the reviews of a job or of a day. If there are several for one day, the others have a suffix after the date.
 * With the filter key `sw`, they are found as well.
 */
const createKeyCondition: FilterRule<'Rating'> = (val, { sw, rpidnumber }) =>
  sw === true && varcheck.isValid(rpidnumber)
    ? { name: 'rpidnumber', op: 'sw', val: rpidnumber }
    : { name: 'rpidnumber', op: 'eq', val };

/** Whether a filter asks for a certain row or for a diary entry. */
const hasId = (filter: FilterValues): boolean =>
  ['mid', 'rowid', 'raid', 'tid', 'ddid'].some((key) => varcheck.isValid(filter[key]));

/**
 * Reads and saves the questions of reviews with their answers. `filter` has the keys by which they can be found, and
 * their columns.
 */
const ratingTable = createRecordModule('Rating', {
  label: 'Review',
  key: 'raid',
  filter: {
    rowid: 'rowid',
    rp: createKeyCondition,
    rpidnumber: createKeyCondition,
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
  // By default, the reviews of diary entries are not found, unless the user works on an entry instead of a whole job.
  implicitCondition: (filter) => (hasId(filter) || bb.get('isDiary') === true ? undefined : { name: 'ddid', op: 'eq' }),
  dateField: 'radateiso',
  sort: { order: 'intSort', intSort: 'rasort' },
});

/** Describes a new review: to whom it belongs, and what decides which questions are asked. */
export interface RatingRequest {
  /** A job number or a day. */
  rpidnumber?: string;
  /** The type of the job. */
  type?: string;
  /** A branch, or several with commas between. */
  branch?: string;
  extype?: string;
  /** The action of the diary entry. */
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

/** The options of `rating.get` and `rating.add`, which callers may put into one object. */
type RatingWrapper = ReturnType<typeof ratingTable.wrapper> & RatingRequest;

/** Whether a list contains one of the items. An empty list allows all items. Without items, everything is allowed. */
const isAllowed = (list: string, items = ''): boolean =>
  !list || !items || items.split(',').some((item) => hasListItem(list, item));

/** Whether a question is asked in a review. The office can limit it to branches, types of jobs and actions. */
const isAsked = (question: Code, { branch, type, extype, action }: RatingRequest): boolean =>
  isAllowed(question.cbranches, branch) &&
  isAllowed(question.cdomtypes, type) &&
  !(question.cextypes && extype && hasListItem(question.cextypes, extype)) &&
  isAllowed(question.cactions, action);

/**
 * Creates the rows of a new review, without answers. They aren't sent before the first answer, because a colleague may
 * start the same review.
 *
 * A follow-up question, which depends on the answer to another one, is left out. With `force`, all given questions are
 * added: this is used when that answer has been given.
 */
function add(type: string, request: RatingRequest, questions: readonly Code[], force = false): Promise<number[]> {
  const ratime = dates.toLongTime();
  const askedQuestions = questions.filter(
    (question) => question.cdefault === type && (force || !question.ccondparent) && isAsked(question, request),
  );
  return ratingTable.save(
    askedQuestions.map((question) => ({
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
      racode: question.ccode,
      radesc: question.cdesc,
      rasort: question.csort,
      ratype: question.cdefault,
      raparent: question.cex,
      // The question for the vehicle is answered with the one that the user has selected at the sign-in.
      raanswer: question.cprogram === 'vehicle' ? (storage.get('loginVehicle') ?? '') : '',
      ratime,
      ...(!force && { rasyncstatus: LOCAL_ONLY }),
    })),
    { bypass: !force },
  );
}

/** Whether the office doesn't know this row yet, because nobody has answered a question of its review. */
export const isLocalOnly = ({ rasyncstatus }: Rating): boolean => rasyncstatus === LOCAL_ONLY;

/** Saves an answer that the user is still typing. It doesn't count as the first answer, with which a review is sent. */
const savePartialAnswer = (row: Rating, typedValues: Partial<Rating>): Promise<number[]> =>
  ratingTable.save([{ tableID: row.tableID, ...typedValues }], { bypass: isLocalOnly(row) });

/**
 * Saves answers of a review. `rows` are all its rows, because they are sent to the office together with the first
 * answer.
 */
function answer(rows: readonly Rating[], changes: readonly (Partial<Rating> & Pick<Rating, 'tableID'>)[]) {
  const unsentRows = new Map(
    rows.filter(isLocalOnly).map(({ tableID, rpidnumber }) => [tableID, { tableID, rpidnumber }]),
  );
  const unansweredRows = [...unsentRows.values()].filter(
    ({ tableID }) => !changes.some((change) => change.tableID === tableID),
  );
  const sendAsNew = { rasyncstatus: '', _isNewForServer: true };
  return ratingTable.save(
    [...changes, ...unansweredRows].map((row) => ({
      ...row,
      ...(unsentRows.has(row.tableID) && { ...unsentRows.get(row.tableID), ...sendAsNew }),
    })),
  );
}

type Answer = Partial<Rating> | null | undefined;

const questionOf = (row: Answer) => getBuffer('Rating', row?.racode ?? '').record;

/**
 * Returns false if the answer needs a comment that isn't entered yet. A question with "Conditional (No)" needs one for
 * "No".
 */
function testConditional(row: Answer): boolean {
  const needsComment = !!row && questionOf(row).ckeyaction === `Conditional (${row.raanswer ?? ''})`;
  return !needsComment || varcheck.isValid(row.racomments);
}

/** Whether the row is a question. Headings and texts are listed between the questions, but they can't be answered. */
const testAnswerable = (row: Answer): boolean => answerMeaningOf(questionOf(row).cex).isQuestion;

/**
 * Returns the amount after the last "$" of an answer, such as "12.50" for "2 hours, $12.50". It is empty if there is
 * none.
 */
function parseAnswer(row: Answer): string {
  const amount = row?.raanswer?.split('$').at(-1) ?? '';
  return varcheck.isNum(amount) ? amount : '';
}

/**
 * Counts the answered questions of a review type. If all are answered, the task of the day with this name is finished,
 * too.
 */
async function getSummary(type: string) {
  const rows = type ? await ratingTable.get({ type }, { fields: ['tableID', 'raanswer'] }) : [];
  const unansweredCount = rows.filter(({ raanswer }) => !raanswer).length;
  if (rows.length && !unansweredCount) await updateTask(type, dates.toDefault(dates.workDay()));
  return {
    Type: type,
    Questions: rows.length,
    Answered: rows.length - unansweredCount,
    Unanswered: unansweredCount,
  };
}

/** The questions of reviews, with their answers. */
export const rating = {
  ...ratingTable,
  add,
  savePartialAnswer,
  answer,
  testConditional,
  testAnswerable,
  parseAnswer,
  // The app doesn't call these. They are available to others by name.
  wrapper: (options?: RatingWrapper): RatingWrapper => ({ ...options }),
  getByType: (type: string) => ratingTable.get({ type }),
  getSummary,
};
