import type { ReferenceData, StoredAnswer } from '#database/rows';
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
 * `Rating` has a row for each question of a review, with its answer. The questions themselves are reference data, which
 * the office maintains.
 *
 * A new review is only on this device (`LOCAL_ONLY`), because a colleague may start the same one. The first answer
 * sends all questions of the review to the server.
 */

/**
 * The reviews of a day have its date as their key, such as "2026-12-27". A second one has a suffix: "2026-12-27-1". To
 * find these as well, set `sw` ("starts with") in the filter.
 */
const createKeyCondition: FilterRule<'Rating'> = (jobOrDay, { sw: shouldFindSuffixes, rpidnumber }) =>
  shouldFindSuffixes === true && varcheck.isValid(rpidnumber)
    ? { name: 'rpidnumber', op: 'sw', val: rpidnumber }
    : { name: 'rpidnumber', op: 'eq', val: jobOrDay };

const hasId = (filter: FilterValues): boolean =>
  ['mid', 'rowid', 'raid', 'tid', 'ddid'].some((key) => varcheck.isValid(filter[key]));

const ratingTable = createRecordModule('Rating', {
  label: 'Review',
  key: 'raid',
  filter: {
    rowid: 'rowid',
    rp: createKeyCondition,
    rpidnumber: createKeyCondition,
    sw: noCondition,
    type: ['in', 'ratype'],
    typesw: ['sw', 'ratype'], // the type starts with this text
    code: 'racode',
    ddid: 'ddid',
    rcid: 'rcid',
    riid: 'riid',
    inid: 'inid',
    date: 'radate',
    // Without a value, the operator "eq" finds empty answers.
    answer: (answer) => (answer === 'Incomplete' ? { name: 'raanswer', op: 'eq' } : undefined),
  },
  synonyms: [['mid', 'rowid', 'raid']],
  // Reviews of diary entries are only found if the filter has a key, or if the page is about an entry (`isDiary`).
  implicitCondition: (filter) => (hasId(filter) || bb.get('isDiary') === true ? undefined : { name: 'ddid', op: 'eq' }),
  dateField: 'radateiso',
  sort: { order: 'intSort', intSort: 'rasort' },
});

export interface QuestionsRequest {
  /** A job number or a day. */
  rpidnumber?: string;
  /** The type of the job. */
  type?: string;
  /** A branch, or several with commas between. */
  branch?: string;
  /** The type of the job, for questions that the office has excluded from certain types. */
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
type RatingWrapper = ReturnType<typeof ratingTable.wrapper> & QuestionsRequest;

/** Both are lists, such as "HAL,SYD". Without a limit, or without items, everything is allowed. */
const isAllowed = (limit: string, items = ''): boolean =>
  !limit || !items || items.split(',').some((item) => hasListItem(limit, item));

function isAsked(question: ReferenceData, { branch, type, extype, action }: QuestionsRequest): boolean {
  const { cbranches: branches, cdomtypes: jobTypes, cextypes: excludedJobTypes, cactions: actions } = question;
  const isExcluded = excludedJobTypes && extype && hasListItem(excludedJobTypes, extype);
  return isAllowed(branches, branch) && isAllowed(jobTypes, type) && !isExcluded && isAllowed(actions, action);
}

/**
 * Leaves out follow-up questions, because they depend on the answer to another question. When the user has given this
 * answer, `force` adds them and sends them to the server.
 */
function add(
  type: string,
  request: QuestionsRequest,
  questions: readonly ReferenceData[],
  force = false,
): Promise<number[]> {
  const time = dates.toLongTime();
  const askedQuestions = questions.filter((question) => {
    const { cdefault: reviewType, ccondparent: parentQuestion } = question;
    return reviewType === type && (force || !parentQuestion) && isAsked(question, request);
  });
  return ratingTable.save(
    askedQuestions.map(
      ({ ccode, cdesc, csort: position, cdefault: reviewType, cex: answerKind, cprogram: subject }) => ({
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
        racode: ccode,
        radesc: cdesc,
        rasort: position,
        ratype: reviewType,
        raparent: answerKind, // such as "SIGNATURE"
        // The vehicle that the user has selected at the login is the default answer to the question for the vehicle.
        raanswer: subject === 'vehicle' ? (storage.get('loginVehicle') ?? '') : '',
        ratime: time,
        ...(!force && { rasyncstatus: LOCAL_ONLY }),
      }),
    ),
    { bypass: !force },
  );
}

export const isLocalOnly = ({ rasyncstatus: syncStatus }: StoredAnswer): boolean => syncStatus === LOCAL_ONLY;

/** For an answer that the user is still typing. It doesn't count as the first answer of a review. */
const savePartialAnswer = (row: StoredAnswer, typedValues: Partial<StoredAnswer>): Promise<number[]> =>
  ratingTable.save([{ tableID: row.tableID, ...typedValues }], { bypass: isLocalOnly(row) });

/** `rows` are all questions of the review, `changes` are the changed columns of the answered ones. */
function answer(
  rows: readonly StoredAnswer[],
  changes: readonly (Partial<StoredAnswer> & Pick<StoredAnswer, 'tableID'>)[],
) {
  const localRows = rows.filter(isLocalOnly);
  const unansweredLocalRows = localRows
    .map(({ tableID }) => ({ tableID }))
    .filter(({ tableID }) => !changes.some((change) => change.tableID === tableID));
  const jobNumbersOfLocalRows = new Map(localRows.map(({ tableID, rpidnumber }) => [tableID, rpidnumber]));
  return ratingTable.save(
    [...changes, ...unansweredLocalRows].map((row) => {
      if (!jobNumbersOfLocalRows.has(row.tableID)) return row;
      const jobNumber = jobNumbersOfLocalRows.get(row.tableID);
      return { ...row, rpidnumber: jobNumber, rasyncstatus: '', _isNewForServer: true };
    }),
  );
}

type Answer = Partial<StoredAnswer> | null | undefined;

const questionOf = (row: Answer) => getBuffer('Rating', row?.racode ?? '').record;

/** Returns false if a comment is missing. With "Conditional (No)", the office requires one for the answer "No". */
function testConditional(row: Answer): boolean {
  const needsComment = !!row && questionOf(row).ckeyaction === `Conditional (${row.raanswer ?? ''})`;
  return !needsComment || varcheck.isValid(row.racomments);
}

const testAnswerable = (row: Answer): boolean => answerMeaningOf(questionOf(row).cex).isQuestion;

/** Returns the amount in an answer: "12.50" for "2 hours, $12.50", "7" for "7", and an empty text for "Yes". */
function parseAnswer(row: Answer): string {
  const amount = row?.raanswer?.split('$').at(-1) ?? '';
  return varcheck.isNum(amount) ? amount : '';
}

/** If all questions are answered, also marks the user's task with the name of this type as finished. */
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

export const rating = {
  ...ratingTable,
  add,
  savePartialAnswer,
  answer,
  testConditional,
  testAnswerable,
  parseAnswer,
  // The app doesn't use these functions yet. Keep them and their names.
  wrapper: (options?: RatingWrapper): RatingWrapper => ({ ...options }),
  getByType: (type: string) => ratingTable.get({ type }),
  getSummary,
};
