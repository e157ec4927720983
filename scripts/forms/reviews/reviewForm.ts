import { applyDiaryMode } from '#core/media/stored/fileSaver';
import { navigate } from '#core/navigation/navigate';
import { finishTaskIfComplete } from '#core/review/completion';
import type { Review } from '#core/review/review';
import { reviewTitleOf } from '#core/review/view/reviewListTemplate';
import type { Command } from '#core/view/controls/commands';
import { commitTyping } from '#core/view/controls/typing';
import { choose } from '#core/view/dialogs/actionSheet';
import { attempt, describeError } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { addQuery } from '#core/view/pages/address';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import { currentVisit, type Visit } from '#core/view/pages/visit';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { canHaveCopies, NoQuestionsError, openNextCopy, openReview, reviewTypeOf } from './openReview';
import { ReviewSession, reviewModes } from './reviewSession';

const state = createState({ session: undefined as ReviewSession | undefined, problem: '', title: '' });

const titleFor = (params: PageQuery): string =>
  params.settitle ||
  bb.get('parentmenu') ||
  reviewTitleOf(reviewTypeOf(params)) ||
  reviewTypeOf(params) ||
  'Task Lists';

function begin(review: Review, visit: Visit, readOnly = false): Promise<void> {
  state.session = new ReviewSession(review, visit, state.title);
  return state.session.begin(readOnly);
}

/** Why the questions could not be made. */
function reasonOf(error: unknown): string {
  if (error instanceof NoQuestionsError) return error.message;
  rating.err(error);
  return describeError(error);
}

async function load({ params, visit }: PageEvent, readOnly: boolean): Promise<void> {
  const opened = await visit.throwIfEnded(openReview(params).catch(reasonOf));
  if (typeof opened === 'string') state.problem = opened;
  else await begin(opened, visit, readOnly);
}

/** The office may have sent answers. */
function refresh(): void {
  const { session } = state;
  if (session && session.view.value !== 'complete') void attempt('Review', session.review.reload);
}

/** For "Next >". */
async function complete(): Promise<boolean> {
  const { session } = state;
  if (!session) return false;
  commitTyping();
  await session.review.waitUntilStored();
  if (session.shouldComplete) await session.complete();
  return finishTaskIfComplete(session.review);
}

async function addNewDay({ review }: ReviewSession): Promise<void> {
  const visit = currentVisit();
  const copy = await visit.throwIfEnded(openNextCopy(review).catch(reasonOf));
  await (typeof copy === 'string' ? message.alert(copy, { title: 'No Questions' }) : begin(copy, visit));
}

async function selectMode(sitting: ReviewSession): Promise<void> {
  const mode = await choose(reviewModes);
  if (mode) await sitting.select(mode);
}

function reportCommands(sitting: ReviewSession): Command[] {
  const { report, review } = sitting;
  const shown = canHaveCopies(review.options.type);
  const allDay = addQuery('reviewHeader.html', { AllDay: 'true', type: review.options.type });
  return [
    { text: 'Preview', icon: 'reports', run: () => report.loadReviewReport() },
    { text: 'Email', icon: 'email', visible: message.hasEmail, run: () => report.emailReviewReport() },
    { text: 'New', icon: 'plus', visible: shown, run: () => addNewDay(sitting) },
    { text: 'All', icon: 'gridLarge', visible: shown, run: () => navigate.toPage(allDay) },
  ];
}

function commands(sitting: ReviewSession): Command[] {
  const { view, mode } = sitting;
  if (view.value === 'editable') return [{ text: mode.value, icon: 'filter', run: () => selectMode(sitting) }];
  if (view.value !== 'locked') return reportCommands(sitting);
  const edit = () => {
    view.value = 'editable';
  };
  const reports = sitting.canFinish.value ? reportCommands(sitting) : [];
  return [{ text: 'Edit', icon: 'edit', primary: true, run: edit }, ...reports];
}

/** The review screen: one questionnaire of a job, a diary entry, an item, a vehicle or the day. */
export const reviewForm = {
  state,
  commands,

  async show(event: PageEvent): Promise<void> {
    const { params, visit } = event;
    Object.assign(state, { session: undefined, problem: '', title: titleFor(params) });
    applyDiaryMode(event);
    visit.setWorkflow({ complete });
    visit.onSyncEnd(refresh);
    visit.enableNavigation(false);
    await load(event, bb.getOnce('reviewReadOnly') === 'yes').finally(() => visit.enableNavigation());
  },

  /** Questions that were never shown finish no task. */
  beforeHide(): Promise<unknown> {
    const { session } = state;
    return session ? session.leave() : remcost.clearPendingTask();
  },

  hide: (): void => void Object.assign(state, { session: undefined, problem: '', title: '' }),
};
