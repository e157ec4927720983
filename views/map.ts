import '#styles/shared/map.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { mapForm } from '#forms/map/mapForm';
import { translate } from '#session/language/translation';

const { state } = mapForm;

const notice = ({ title, text = '' }: { title: string; text?: string }) =>
  html`<div class="card empty mapNotice" role="status"><h2>${translate(title)}</h2><p>${translate(text)}</p></div>`;

const commands = [
  { text: 'Back to Map', icon: 'back', visible: () => state.isStreetViewOpen, run: () => mapForm.toggleStreetView() },
];

/** Because of `data-repeats`, a double tap on the map isn't taken for a single one. */
export default page(
  mapForm,
  { title: 'Map', forceTitle: true, fillsScreen: true },
  () => html`
    ${toolbar(commands)}
    ${state.notice ? notice(state.notice) : nothing}
    <div class="pane mapPane" data-repeats ?hidden=${!!state.notice}>${mapForm.mapElement}</div>`,
);
