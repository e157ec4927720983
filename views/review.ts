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

const { state, commands } = reviewForm;

const notice = (look: string, drawing: string, title: string, text: string, more?: unknown) => html`
  <section class="card reviewNotice ${look}">
    ${icon(drawing)}
    <h2>${translate(title)}</h2>
    <p role="status">${translate(text)}</p>
    <div class="reviewButtons">${more}</div>
  </section>`;

function completed(sitting: ReviewSession) {
  const buttons = commands(sitting).map((command) => button(command));
  return notice('reviewComplete', 'finished', 'Review Complete', 'All questions have been answered', buttons);
}

/** Where answered questions stay in the list, it never runs empty: the user says when he is through. */
function finishButton(sitting: ReviewSession) {
  const shown = sitting.canFinish.value && sitting.view.value === 'editable' && !sitting.oneByOne.isOpen.value;
  return button(
    {
      text: 'Finish Review',
      icon: 'finished',
      primary: !shell.workflow,
      visible: shown,
      run: () => sitting.complete(),
    },
    'wide',
  );
}

const questions = (sitting: ReviewSession) => html`
  ${toolbar(commands(sitting))}
  <div id="reviewListContainer">
    <div id="reviewList">${keyed(sitting.mode.value, reviewListTemplate(sitting.host, sitting.listedQuestions(), sitting.isFadingOut))}</div>
    ${reactivePart(() => finishButton(sitting))}
  </div>`;

function content() {
  const { session, problem } = state;
  if (problem) return notice('', 'problem', 'No Questions', problem);
  return session && (session.view.value === 'complete' ? completed(session) : questions(session));
}

export default page(
  reviewForm,
  { title: () => state.title || 'Task Lists', needsJob },
  () => html`${content()}<style id="userAddedCss" .textContent=${reviewCss()}></style>`,
);
