/*
 * Leads a client through the steps of a survey, one card at a time, with Previous and Next in the
 * footer. surveyState.step is the index into surveySteps that decides the content, and the list of
 * rooms appears below the card at ROOM_STEP alone.
 */
import '#styles/core/tools.css';
import { html, nothing } from 'lit';
import { keyed } from 'lit/directives/keyed.js';
import { button } from '#core/view/controls/commands';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { copyright } from '#core/view/shell/chrome';
import type { JobLine } from '#database/rows';
import { clientSurveyForm as form, surveyState } from '#forms/tools/small/clientSurveyForm';
import { ROOM_STEP, surveySteps } from '#forms/tools/small/surveySteps';
import { translate } from '#session/language/translation';

const header = () => html`<span>${translate('Room')}</span><span>${translate('Photos')}</span>`;

const row = ({ rcroom: room, rcest: quantity }: JobLine) =>
  html`<div><b>${translate(room)}</b></div><span class="pill">${quantity}</span>`;

const roomTemplate = { header, row };

const roomList = () =>
  list('clientRoomList', {
    rows: form.rooms,
    template: roomTemplate,
    onTap: form.searchSelect,
    emptyText: 'Add a room, then tap it to add its photos.',
  });

function currentStep() {
  // The "!" asserts that step is a valid index. The footer helps to keep it so by disabling
  // Previous at 0 and Next at the last index: with five steps, Next is off at step 4.
  const [heading, content] = surveySteps[surveyState.step]!;
  return html`
    <div class="pane">
      <section class="card toolsForm"><h3>${translate(heading)}</h3>${content()}</section>
      ${surveyState.step === ROOM_STEP ? roomList() : nothing}
      <p class="empty"><small>${copyright()}</small></p>
    </div>`;
}

/**
 * Keyed by step, so a new step gets new elements and takes over no typed input or scroll position
 * from the one before. The footer lies outside and keeps its buttons.
 */
export default page(
  form,
  { title: 'Client Survey', forceTitle: true, fillsScreen: true },
  () => html`
    ${keyed(surveyState.step, currentStep())}
    <div class="workflowFooter">
      ${button({ text: 'Previous', enabled: surveyState.step > 0, allowsDoubleTap: true, run: form.previous })}
      ${button({ text: 'Next', primary: true, enabled: surveyState.step < surveySteps.length - 1, allowsDoubleTap: true, run: form.next })}
    </div>`,
);
