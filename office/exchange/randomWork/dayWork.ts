/*
 * These are the random actions of one person, run through the app's own commands and not by
 * writing rows directly. An action opens the screen it needs, draws a row or value with the dice,
 * prepares the answer to the form or picker that will open, and then runs the command. It returns
 * a text about what was done, or undefined if there was nothing to do it on. Answers must be
 * prepared before the command, because the command waits for them.
 */
import { vi } from 'vitest';
import { defaultsCommand } from '#core/condition/defaults';
import { saveNotes } from '#core/notes/saveNotes';
import { fillInNextForm } from '#core/toolkit/editor/fillInNextForm.fixture';
import { globalLookup } from '#core/toolkit/lookup/globalLookup';
import * as actionSheet from '#core/view/dialogs/actionSheet';
import { addCharges } from '#forms/account/lines/addLines';
import { editCharge } from '#forms/account/lines/lineEditor';
import { addReceipt } from '#forms/account/payments/receipt';
import { addCheck, editCheck } from '#forms/checkOff/checking/checks';
import { selectItem } from '#forms/checkOff/checking/selectItem';
import { currentCheck } from '#forms/checkOff/checking/ticks';
import { checkSummaries } from '#forms/checkOff/state/counts';
import { checkList, openCheckOff } from '#forms/checkOff/state/lines';
import { editDiaryEntry } from '#forms/diary/entry/editEntry';
import { inventoryItems } from '#forms/inventory/state/lines';
import { inventoryState } from '#forms/inventory/state/screen';
import { editContact } from '#forms/jobs/contacts/editContact';
import { editJob } from '#forms/jobs/details/editJob';
import { addMaterials } from '#forms/materials/addMaterials';
import * as materialPicker from '#forms/materials/materialPicker';
import { editValues, materialLines } from '#forms/materials/materialsList';
import { editTimes } from '#forms/timesheet/editing';
import { getResourceRows } from '#forms/timesheet/timesheetList';
import { custinvd } from '#records/account/custinvd';
import { code } from '#records/codes/code';
import { diary } from '#records/diary/diary';
import { remcost } from '#records/items/remcost';
import { custcon } from '#records/jobs/custcon';
import { removal } from '#records/jobs/removal';
import { type Dice, pickRandom } from '../dice';
import { itemWork } from './itemWork';
import type { RandomActions } from './randomTest';
import { bookResource, ENTRY_KEY, openAccount, openMaterials, openTimesheet, SMALL_JOB } from './smallJob';

const openChecks = () => openCheckOff({ isDiary: false, isFineArt: false });

/** Undefined if the job has no check yet. */
async function pickItemToCheck(dice: Dice) {
  // `checkSummaries` and `checkList` are the state of the opened screen, so they are read only
  // after this.
  await openChecks();
  return checkSummaries.value.length ? pickRandom(dice, checkList.rows) : undefined;
}

/** What one person does in a day. */
export const dayWork: RandomActions = {
  // Needs an item in the inventory, even if the drawn work is one that adds another. In an empty
  // inventory, nothing happens, and `addItem` has to come first.
  async workOnItem(dice) {
    inventoryState.mode = dice(2) ? 'A' : 'E';
    await inventoryItems.open();
    const item = pickRandom(dice, inventoryItems.all());
    // The key doubles as the description, which gives texts such as "adds wrap (Sofa)".
    const [name, workOn] = pickRandom(dice, Object.entries(itemWork))!;
    if (!item) return undefined;
    await workOn(item.tableID);
    return `${name} (${item.rcdesc})`;
  },
  async addItem() {
    inventoryState.mode = 'A';
    await inventoryItems.open();
    // Adding ignores the ID, so 0 stands for no item.
    await itemWork['adds a sofa']!(0);
    return 'adds a sofa';
  },
  /** The next items then have this condition. A second time clears it. */
  async setDefaults(dice) {
    // With only two texts, the same one is soon drawn again, so that clearing is tried as well as
    // setting.
    const text = pickRandom(dice, ['Scratched', 'Dented'])!;
    await defaultsCommand({ text, packMethods: [], packer: 'KB' }).run();
    return `taps "Set Defaults" (${text})`;
  },
  async addCheck(dice) {
    await openChecks();
    const texts = { checkType: pickRandom(dice, ['Loading', 'Delivery'])!, checkLocation: `BAY${dice(9)}` };
    fillInNextForm(texts);
    await addCheck();
    // The array is joined by a comma, as in "adds the check Loading,BAY3".
    return `adds the check ${Object.values(texts)}`;
  },
  async correctCheck(dice) {
    await openChecks();
    const check = pickRandom(dice, checkSummaries.value);
    if (!check) return undefined;
    // Only one column is changed at a time. The form's other fields are not filled in, so they
    // should keep what is stored.
    const [column, text] = pickRandom(dice, [
      ['checkLocation', `BAY${dice(9)}`],
      ['checkBy', 'JS'],
      ['checkType', 'Stairs'],
    ] as const)!;
    fillInNextForm({ [column]: text });
    await editCheck(check);
    return `corrects the check ${check.checkType}: ${text}`;
  },
  async tick(dice) {
    const item = await pickItemToCheck(dice);
    if (!item) return undefined;
    await selectItem(item);
    return `taps ${item.rcdesc}`;
  },
  async reportMissing(dice) {
    const item = await pickItemToCheck(dice);
    if (!item) return undefined;
    // `currentCheck()` needs a check. There is one here, because `pickItemToCheck` gives no item
    // without it.
    await remcost.checked({ id: item.tableID, checked: 'N', missing: 'Y' }, currentCheck());
    return `reports ${item.rcdesc} as missing`;
  },
  async addMaterial(dice) {
    await openMaterials();
    const [material] = await code.get({ type: 'Packing', code: pickRandom(dice, ['TAPE', 'MATT']) });
    // Stands for the user's choice in the picker. It holds for one call only, so a later action
    // has to set its own choice.
    vi.spyOn(materialPicker, 'pickMaterials').mockResolvedValueOnce([material!]);
    await addMaterials();
    return `adds ${material!.cdesc}`;
  },
  async countMaterial(dice) {
    await openMaterials();
    const line = pickRandom(dice, materialLines.rows);
    if (!line) return undefined;
    // The same line can be changed in any of these columns, so two people may work on different
    // columns of one line.
    const column = pickRandom(dice, ['rcest', 'rcextra', 'rcout', 'rcact', 'rcunits'] as const)!;
    await editValues(line, column);
    return `taps ${column} of ${line.rcdesc}`;
  },
  async book(dice) {
    const name = await bookResource(pickRandom(dice, ['501', '502', '503', '701'])!);
    // If nothing was booked, the empty result is passed on and no action is reported.
    return name && `books ${name}`;
  },
  async enterHours(dice) {
    await openTimesheet();
    const line = pickRandom(dice, getResourceRows());
    if (!line) return undefined;
    // The empty finish time is a case of its own: it removes a time that was entered before.
    const [column, text] = pickRandom(dice, [
      ['rcstart', '07:15'],
      ['rcstart', '09:00'],
      ['rcfinish', '16:30'],
      ['rcfinish', ''],
      ['rcbreaks', '0.30'],
    ] as const)!;
    fillInNextForm({ [column]: text });
    await editTimes(line);
    return `enters ${column} ${text} for ${line.remcost.rcno}`;
  },
  async addCharge(dice) {
    await openAccount();
    const product = pickRandom(dice, await code.get({ type: 'Remprod' }))!;
    // `addCharges` only gets the chosen rows here. The cast spares the other properties of the
    // picker's result.
    vi.spyOn(globalLookup, 'pickMany').mockResolvedValueOnce({ rows: [product] } as never);
    await addCharges();
    return `charges ${product.cdesc}`;
  },
  async changeCharge(dice) {
    await openAccount();
    // There is no check for an empty list, so the job must have at least one charge whenever this
    // runs.
    const charge = pickRandom(dice, await custinvd.get({ rpidnumber: SMALL_JOB }))!;
    const [column, text] = pickRandom(dice, [
      ['cidrate', '33.33'],
      ['cidqty', '3'],
    ] as const)!;
    fillInNextForm({ [column]: text });
    await editCharge(charge.tableID);
    return `enters ${column} ${text} for ${charge.ciddesc}`;
  },
  async takePayment(dice) {
    // Adding 1 keeps the amount above zero: a 0 gives 10.00, and a 4 gives 50.00.
    const receiptAmount = `${10 * (1 + dice(50))}.00`;
    // The app asks which payment to edit. The choice without a payment is a new one.
    vi.spyOn(actionSheet, 'showActionSheet').mockImplementationOnce(async (choices) =>
      choices.find((choice) => !(choice as { payment?: object }).payment),
    );
    fillInNextForm({ receiptAmount, receiptClient: 'Ann Lee' });
    await addReceipt(SMALL_JOB);
    return `takes ${receiptAmount}`;
  },
  async changeAddress(dice) {
    const text = `Street ${dice(100)}`;
    const [addressType, column] = pickRandom(dice, [
      ['Uplift', 'rfadd1'],
      ['Delivery', 'rtadd1'],
    ] as const)!;
    // The same address can be changed in two places, the contact and the job. Contacts have one
    // column for both types, whereas the job has a separate column for each.
    const isContact = !!dice(2);
    fillInNextForm({ [isContact ? 'ccadd1' : column]: text });
    if (isContact) await editContact((await custcon.get({ rp: SMALL_JOB, type: addressType }))[0]!);
    else await editJob(addressType);
    return `types "${text}" for ${addressType} in the ${isContact ? 'contact' : 'job'}`;
  },
  async writeNote(dice) {
    const [job] = await removal.getByRp(SMALL_JOB);
    const note = `Note ${dice(100)}`;
    // The new note goes below the existing text, which is sent along as part of the value. If two
    // people do this at once, their texts share a beginning and differ at the end.
    await saveNotes(job!, { rsmspecial: `${job!.rsmspecial}\n${note}` });
    return `adds "${note}" to the notes`;
  },
  async writeComment(dice) {
    const [entry] = await diary.getByMid(ENTRY_KEY);
    const comment = `Comment ${dice(100)}`;
    // The form field is replaced as a whole, so the earlier comments have to be typed in again
    // with the new one.
    fillInNextForm({ ddcomment: `${entry!.ddcomment}\n${comment}` });
    await editDiaryEntry(entry!, {});
    return `adds "${comment}" to the diary entry`;
  },
};
