import '#styles/shared/map.css';
import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { mapForm } from '#forms/map/mapForm';
import { translate } from '#session/language/translation';

const { state } = mapForm;

const notice = ({ title, text = '' }: { title: string; text?: string }) =>
  html`<div class="card empty mapNotice" role="status"><h2>${translate(title)}</h2><p>${translate(text)}</p></div>`;

/** The button that closes the pictures of the street, because the map provider shows none for that. */
const commands = [
  { text: 'Back to Map', icon: 'back', visible: () => state.isStreetViewOpen, run: () => mapForm.toggleStreetView() },
];

/** The map page. While there is nothing to show, a notice is in the place of the map. */
export default page(
  mapForm,
  { title: 'Map', forceTitle: true, fillsScreen: true },
  () => html`
    ${toolbar(commands)}
    ${state.notice ? notice(state.notice) : nothing}
    <div class="pane mapPane" data-repeats ?hidden=${!!state.notice}>${mapForm.mapElement}</div>`,
);
