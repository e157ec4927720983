import '#styles/shared/map.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { mapForm } from '#forms/map/mapForm';
import { translate } from '#session/language/translation';

const { state } = mapForm;

/** The text that is shown in place of the map, for example without a network. */
const notice = ({ title, text = '' }: { title: string; text?: string }) =>
  html`<div class="card empty mapNotice" role="status"><h2>${translate(title)}</h2><p>${translate(text)}</p></div>`;

/** The button that closes the pictures of the street and returns to the map. The map itself has no such button. */
const commands = [
  { text: 'Back to Map', icon: 'back', visible: () => state.isStreetViewOpen, run: () => mapForm.toggleStreetView() },
];

/** The map page. If there is no map, the page shows a notice instead. */
export default page(
  mapForm,
  { title: 'Map', forceTitle: true, fillsScreen: true },
  () => html`
    ${toolbar(commands)}
    ${state.notice ? notice(state.notice) : nothing}
    <div class="pane mapPane" data-repeats ?hidden=${!!state.notice}>${mapForm.mapElement}</div>`,
);
