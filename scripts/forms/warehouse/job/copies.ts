import { html } from 'lit';
import { sync } from '#core/sync/sync';
import { checkboxInput } from '#core/view/controls/inputs';
import { stepper } from '#core/view/controls/stepper';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { createState, current } from '#session/current';
import { translate } from '#session/language/translation';
import { showNoObjectMessage } from '../editing/packCommands';
import { currentEntryParam, showRequestError } from '../records/objectRequests';
import { readObjectLines, searchLines } from './lines';

const MOST = 10;

/** Kept from one opening to the next. */
const wish = createState({ copies: 1, asComponents: false });

function copyIncrement(by: number): void {
  const copies = wish.copies + by;
  if (copies >= 1 && copies <= MOST) wish.copies = copies;
  else void message.alert('Number of Copies must be between 1 and 10');
}

const askWish = () =>
  modals.show<true>((close) => ({
    id: 'copyObjectModal',
    title: 'Copy Artwork',
    content: html`
      <div class="field">
        <span>${translate('Copies:')}</span>
        ${stepper({ label: 'Copies:', onStep: copyIncrement }, html`<output id="copies">${wish.copies}</output>`)}
      </div>
      ${checkboxInput({
        id: 'copyAsComponent',
        label: 'Create As Components',
        value: wish.asComponents,
        onChange: (asComponents) => Object.assign(wish, { asComponents }),
      })}`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Create', run: () => close(true) },
    ],
  }));

export async function copyObject(id: number): Promise<void> {
  const [line] = await readObjectLines([id]);
  if (!line) return void showNoObjectMessage();
  if (line.rcclientnumber !== 'Artwork') return void message.alert('Can only copy from Artworks');
  if (!(await askWish())) return;
  const [{ rcbarcode, riid }, { copies, asComponents }] = [line, wish];
  if (!rcbarcode) return void message.alert('Invalid Copies');
  const entry = { copies, component: String(asComponents), rcbarcode, riid, ...currentEntryParam() };
  const reply = await sync.sendRequest({ type: 'CreateCopies', rpidnumber: current.removal.rnumber, objects: [entry] });
  showRequestError(reply, 'Error Generating Copies. Please Try Again Later.');
  await searchLines();
  if (reply.outcome === 'done') void message.alert('%1 copies of %2 created ', { params: [copies, rcbarcode] });
}
