/*
 * Copies one work of art of the current job on the server. The object is checked first, then a
 * dialog asks for the number and kind of copies, and the request goes out with the values chosen
 * there. Afterwards the job's list is searched again, and a message reports success.
 */
import { html } from 'lit';
import { sync } from '#core/sync/sync';
import { checkboxInput } from '#core/view/controls/inputs';
import { stepper } from '#core/view/controls/stepper';
import { message } from '#core/view/dialogs/message';
import { modals } from '#core/view/dialogs/modals';
import { createState, current } from '#session/current';
import { translate } from '#session/language/translation';
import { showNoObjectMessage } from '../editing/packCommands';
import { createDiaryEntryParameter, showRequestError } from '../records/objectRequests';
import { readJobObjectsById, searchJobObjects } from './lines';

/**
 * The message in `copyIncrement` repeats this limit as plain text, so both must change together.
 */
const MAX_COPIES = 10;

/** What the user has chosen last. The dialog opens with these values the next time. */
const options = createState({ copies: 1, asComponents: false });

/**
 * A step out of range leaves the number as it was: at 10, a step of 1 gives 11, which is refused
 * with a message.
 */
function copyIncrement(by: number): void {
  const copies = options.copies + by;
  if (copies >= 1 && copies <= MAX_COPIES) options.copies = copies;
  else void message.alert('Number of Copies must be between 1 and 10');
}

/**
 * Gives `true` for "Create" and nothing for "Cancel". The inputs write to `options` directly, so
 * even a cancelled dialog changes what the next one shows.
 */
const openCopyDialog = () =>
  modals.show<true>((close) => ({
    id: 'copyObjectModal',
    title: 'Copy Artwork',
    content: html`
      <div class="field">
        <span>${translate('Copies:')}</span>
        ${stepper({ label: 'Copies:', onStep: copyIncrement }, html`<output id="copies">${options.copies}</output>`)}
      </div>
      ${checkboxInput({
        id: 'copyAsComponent',
        label: 'Create As Components',
        value: options.asComponents,
        onChange: (asComponents) => Object.assign(options, { asComponents }),
      })}`,
    buttons: [
      { text: 'Cancel', run: () => close() },
      { text: 'Create', run: () => close(true) },
    ],
  }));

export async function copyObject(id: number): Promise<void> {
  const [artwork] = await readJobObjectsById([id]);
  if (!artwork) return void showNoObjectMessage();
  // In spite of its name, `rcclientnumber` is what the object is, such as "Artwork".
  const { rcclientnumber: objectKind, rcbarcode: objectNumber, riid } = artwork;
  if (objectKind !== 'Artwork') return void message.alert('Can only copy from Artworks');
  if (!(await openCopyDialog())) return;
  // Taken out once, so that the request and the final message name the same number even if
  // `options` changes meanwhile.
  const { copies, asComponents } = options;
  // The server finds the original by its number, so it can't copy a work of art without one.
  if (!objectNumber) return void message.alert('Invalid Copies');
  const requestObject = {
    copies,
    component: String(asComponents),
    rcbarcode: objectNumber,
    riid,
    ...createDiaryEntryParameter(),
  };
  const result = await sync.sendRequest({
    type: 'CreateCopies',
    rpidnumber: current.removal.rnumber,
    objects: [requestObject],
  });
  showRequestError(result, 'Error Generating Copies. Please Try Again Later.');
  // Runs after a failure too. It also clears the ticks of the list.
  await searchJobObjects();
  if (result.outcome === 'done') void message.alert('%1 copies of %2 created ', { params: [copies, objectNumber] });
}
