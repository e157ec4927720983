import { setOwnerOfNewFiles } from '#core/media/stored/fileSaver';
import { navigate } from '#core/navigation/navigate';
import { finishTaskIfComplete } from '#core/review/completion';
import type { Review } from '#core/review/review';
import { reviewTitleOf } from '#core/review/view/reviewListTemplate';
import type { Command } from '#core/view/controls/commands';
import { commitTyping } from '#core/view/controls/typing';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { attempt, describeError } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { addQuery } from '#core/view/pages/address';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import { currentVisit, type PageVisit } from '#core/view/pages/visit';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { bb } from '#session/bb';
import { createState } from '#session/current';
import { canBeRepeated, NoQuestionsError, openNextRepetition, openReview, reviewTypeOf } from './openReview';
import { ReviewSession, reviewModes } from './reviewSession';

const state = createState({ session: undefined as ReviewSession | undefined, problem: '', title: '' });

const createTitle = (params: PageQuery): string =>
  params.settitle ||
  bb.get('parentmenu') || // the title of the menu entry that has opened this page
  reviewTitleOf(reviewTypeOf(params)) ||
  reviewTypeOf(params) ||
  'Task Lists';

function startSession(review: Review, visit: PageVisit, readOnly = false): Promise<void> {
  state.session = new ReviewSession(review, visit, state.title);
  return state.session.begin(readOnly);
}

function explainError(error: unknown): string {
  if (error instanceof NoQuestionsError) return error.message;
  rating.err(error);
  return describeError(error);
}

async function load({ params, visit }: PageEvent, readOnly: boolean): Promise<void> {
  const reviewOrProblem = await visit.throwIfEnded(openReview(params).catch(explainError));
  if (typeof reviewOrProblem === 'string') state.problem = reviewOrProblem;
  else await startSession(reviewOrProblem, visit, readOnly);
}

function reloadAnswers(): void {
  const { session } = state;
  if (session && session.view.value !== 'complete') void attempt('Review', session.review.reload);
}

async function completeForWorkflow(): Promise<boolean> {
  const { session } = state;
  if (!session) return false;
  commitTyping();
  await session.review.waitUntilStored();
  if (session.shouldComplete) await session.complete();
  return finishTaskIfComplete(session.review);
}

/** Starts the same review once more for today, for example for the next truck. */
async function addNewDay({ review }: ReviewSession): Promise<void> {
  const visit = currentVisit();
  const reviewOrProblem = await visit.throwIfEnded(openNextRepetition(review).catch(explainError));
  if (typeof reviewOrProblem === 'string') await message.alert(reviewOrProblem, { title: 'No Questions' });
  else await startSession(reviewOrProblem, visit);
}

async function chooseMode(session: ReviewSession): Promise<void> {
  const mode = await showActionSheet(reviewModes);
  if (mode) await session.select(mode);
}

function createReportCommands(session: ReviewSession): Command[] {
  const { report, review } = session;
  const isRepeatable = canBeRepeated(review.options.type);
  const allRepetitions = addQuery('reviewHeader.html', { AllDay: 'true', type: review.options.type });
  return [
    { text: 'Preview', icon: 'reports', run: () => report.loadReviewReport() },
    { text: 'Email', icon: 'email', visible: message.hasEmail, run: () => report.emailReviewReport() },
    { text: 'New', icon: 'plus', visible: isRepeatable, run: () => addNewDay(session) },
    { text: 'All', icon: 'gridLarge', visible: isRepeatable, run: () => navigate.toPage(allRepetitions) },
  ];
}

function createCommands(session: ReviewSession): Command[] {
  const { view, mode } = session;
  if (view.value === 'editable') return [{ text: mode.value, icon: 'filter', run: () => chooseMode(session) }];
  if (view.value !== 'locked') return createReportCommands(session);
  const edit = () => {
    view.value = 'editable';
  };
  const reportCommands = session.canFinish.value ? createReportCommands(session) : [];
  return [{ text: 'Edit', icon: 'edit', primary: true, run: edit }, ...reportCommands];
}

export const reviewForm = {
  state,
  commands: createCommands,

  async show(event: PageEvent): Promise<void> {
    const { params, visit } = event;
    Object.assign(state, { session: undefined, problem: '', title: createTitle(params) });
    setOwnerOfNewFiles(event);
    visit.setWorkflow({ complete: completeForWorkflow });
    visit.onSyncEnd(reloadAnswers);
    visit.enableNavigation(false);
    await load(event, bb.getOnce('reviewReadOnly') === 'yes').finally(() => visit.enableNavigation());
  },

  beforeHide(): Promise<unknown> {
    const { session } = state;
    // Without questions, the task stays unfinished. Otherwise, it could be finished when the user leaves the next page.
    return session ? session.leave() : remcost.clearPendingTask();
  },

  hide: (): void => void Object.assign(state, { session: undefined, problem: '', title: '' }),
};
