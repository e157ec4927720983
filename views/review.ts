import '#styles/work/reviews.css';
import { html } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { reactivePart } from '#core/review/view/reactivePart';
import { reviewListTemplate } from '#core/review/view/reviewListTemplate';
import { button, toolbar } from '#core/view/controls/commands';
import { icon } from '#core/view/controls/icons';
import { page } from '#core/view/pages/page';
import { shell } from '#core/view/shell/shellState';
import { needsJob } from '#forms/reviews/openReview';
import { reviewForm } from '#forms/reviews/reviewForm';
import { reviewCss } from '#forms/reviews/reviewReport';
import type { ReviewSession } from '#forms/reviews/reviewSession';
import { translate } from '#session/language/translation';

const { state, commands: createCommands } = reviewForm;

const notice = (className: string, iconName: string, title: string, text: string, buttons?: unknown) => html`
  <section class="card reviewNotice ${className}">
    ${icon(iconName)}
    <h2>${translate(title)}</h2>
    <p role="status">${translate(text)}</p>
    <div class="reviewButtons">${buttons}</div>
  </section>`;

function completeNotice(session: ReviewSession) {
  const buttons = createCommands(session).map((command) => button(command));
  return notice('reviewComplete', 'finished', 'Review Complete', 'All questions have been answered', buttons);
}

/** The user needs this button if answered questions stay in the list, because the review then doesn't end by itself. */
function finishButton(session: ReviewSession) {
  const isEditable = session.view.value === 'editable';
  const isAskingOneByOne = session.oneByOne.isOpen.value;
  const isVisible = session.canFinish.value && isEditable && !isAskingOneByOne;
  return button(
    {
      text: 'Finish Review',
      icon: 'finished',
      primary: !shell.isWorkflowBarVisible,
      visible: isVisible,
      run: () => session.complete(),
    },
    'wide',
  );
}

const questionList = (session: ReviewSession) => html`
  ${toolbar(createCommands(session))}
  <div id="reviewListContainer">
    <div id="reviewList">${keyed(session.mode.value, reviewListTemplate(session.host, session.listedQuestions(), session.isFadingOut))}</div>
    ${reactivePart(() => finishButton(session))}
  </div>`;

function reviewView() {
  const { session, problem } = state;
  if (problem) return notice('', 'problem', 'No Questions', problem);
  return session && (session.view.value === 'complete' ? completeNotice(session) : questionList(session));
}

export default page(
  reviewForm,
  { title: () => state.title || 'Task Lists', needsJob },
  () => html`${reviewView()}<style id="userAddedCss" .textContent=${reviewCss()}></style>`,
);
