import { worksOnEntry } from '#core/media/stored/keeper';
import { navigate } from '#core/navigation/navigate';
import { confirmComplete } from '#core/review/completion';
import type { Review } from '#core/review/review';
import { titleOf } from '#core/review/view/reviewListTemplate';
import type { Command } from '#core/view/controls/commands';
import { commitTyping } from '#core/view/controls/typing';
import { choose } from '#core/view/layers/actionSheet';
import { attempt, whyNot } from '#core/view/layers/attempt';
import { message } from '#core/view/layers/message';
import { addQuery } from '#core/view/pages/address';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import { currentVisit, type Visit } from '#core/view/pages/visit';
import { remcost } from '#records/items/remcost';
import { rating } from '#records/reviews/rating';
import { bb } from '#session/bb';
import { drawable } from '#session/current';
import { allowsCopies, NoQuestions, openNextCopy, openReview, typeOf } from './opening';
import { modes, Sitting } from './sitting';

const state = drawable({ sitting: undefined as Sitting | undefined, problem: '', title: '' });

const titleFor = (params: PageQuery): string =>
  params.settitle || bb.get('parentmenu') || titleOf(typeOf(params)) || typeOf(params) || 'Task Lists';

function begin(review: Review, visit: Visit, readOnly = false): Promise<void> {
  state.sitting = new Sitting(review, visit, state.title);
  return state.sitting.begin(readOnly);
}

/** Why the questions could not be made. */
function reasonOf(error: unknown): string {
  if (error instanceof NoQuestions) return error.message;
  rating.err(error);
  return whyNot(error);
}

async function load({ params, visit }: PageEvent, readOnly: boolean): Promise<void> {
  const opened = await visit.keep(openReview(params).catch(reasonOf));
  if (typeof opened === 'string') state.problem = opened;
  else await begin(opened, visit, readOnly);
}

/** The office may have sent answers. */
function refresh(): void {
  const { sitting } = state;
  if (sitting && sitting.view.value !== 'complete') void attempt('Review', sitting.review.reload);
}

/** For "Next >". */
async function complete(): Promise<boolean> {
  const { sitting } = state;
  if (!sitting) return false;
  commitTyping();
  await sitting.review.settled();
  if (sitting.isDue) await sitting.complete();
  return confirmComplete(sitting.review);
}

async function addNewDay({ review }: Sitting): Promise<void> {
  const visit = currentVisit();
  const copy = await visit.keep(openNextCopy(review).catch(reasonOf));
  await (typeof copy === 'string' ? message.alert(copy, { title: 'No Questions' }) : begin(copy, visit));
}

async function selectMode(sitting: Sitting): Promise<void> {
  const mode = await choose(modes);
  if (mode) await sitting.select(mode);
}

function reportCommands(sitting: Sitting): Command[] {
  const { report, review } = sitting;
  const shown = allowsCopies(review.of.type);
  const allDay = addQuery('reviewHeader.html', { AllDay: 'true', type: review.of.type });
  return [
    { text: 'Preview', icon: 'reports', run: () => report.loadReviewReport() },
    { text: 'Email', icon: 'email', shown: message.hasEmail, run: () => report.emailReviewReport() },
    { text: 'New', icon: 'plus', shown, run: () => addNewDay(sitting) },
    { text: 'All', icon: 'gridLarge', shown, run: () => navigate.toPage(allDay) },
  ];
}

function commands(sitting: Sitting): Command[] {
  const { view, mode } = sitting;
  if (view.value === 'editable') return [{ text: mode.value, icon: 'filter', run: () => selectMode(sitting) }];
  if (view.value !== 'locked') return reportCommands(sitting);
  const edit = () => {
    view.value = 'editable';
  };
  const reports = sitting.isFinished.value ? reportCommands(sitting) : [];
  return [{ text: 'Edit', icon: 'edit', primary: true, run: edit }, ...reports];
}

/** The review screen: one questionnaire of a job, a diary entry, an item, a vehicle or the day. */
export const reviewForm = {
  state,
  commands,

  async show(event: PageEvent): Promise<void> {
    const { params, visit } = event;
    Object.assign(state, { sitting: undefined, problem: '', title: titleFor(params) });
    worksOnEntry(event);
    visit.setWorkflow({ complete });
    visit.afterSync(refresh);
    visit.enableNavigation(false);
    await load(event, bb.getOnce('reviewReadOnly') === 'yes').finally(() => visit.enableNavigation());
  },

  /** Questions that were never shown finish no task. */
  beforeHide(): Promise<unknown> {
    const { sitting } = state;
    return sitting ? sitting.leave() : remcost.forgetTask();
  },

  hide: (): void => void Object.assign(state, { sitting: undefined, problem: '', title: '' }),
};
