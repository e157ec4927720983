/*
 * Shows the contact whose row ID the blackboard holds, together with the commands for it. The row
 * is read when the page is shown, after each sync and after an edit, so the list follows changes
 * from the server as well as those of the user. The commands are created for one contact and work
 * with the row that was passed in.
 */
import { map } from '#core/maps/map';
import { imagesCommand, photoCommand } from '#core/media/photoViews';
import { loadMessage } from '#core/summary/contactViews';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import type { Contact } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { contactAddress } from '#templates/summary/detailsAddressTemplate';
import { editContact } from './editContact';

const details = new DataSource<Contact>();

/** The job number has to match as well, because the last selected contact may belong to another job. */
function load(): Promise<void> {
  const selectedContactId = bb.get('custcon_tableid');
  const contactQuery = custcon.get([
    { name: 'tableID', op: 'key', val: selectedContactId },
    { name: 'rpidnumber', op: 'key', val: current.removal.rnumber },
  ]);
  return details.load(contactQuery);
}

async function edit(contact: Contact): Promise<void> {
  // The reload has to wait until the form is closed. Started earlier, it would read the row as it
  // was before the edit.
  await currentVisit().throwIfEnded(editContact(contact));
  await load();
}

function createCommands(contact: Contact): Command[] {
  const { rpidnumber: jobNumber, cctype: contactType, tableID: contactId, ccemail: emailAddress } = contact;
  // This text is used twice: the map looks it up, and an empty one disables the Map command.
  const address = contactAddress(contact);
  const showMap = () => map.loadAddress([{ name: contactType, address, pin: map.detectPin(contactType) }]);
  const writeEmail = () => loadMessage('Email', emailAddress, { rp: jobNumber, table: 'custcon', id: contactId });
  const description = `${jobNumber} ${contactType}`;
  // `enabled` is decided once, from the row that was passed in, while `visible` is a function that
  // can be asked again. In the Image command, `text` has to follow the spread, or it wouldn't
  // replace a text that imagesCommand brings along.
  return [
    { text: 'Edit', icon: 'edit', visible: () => isSettingOn('JobAddressesEditable'), run: () => edit(contact) },
    { text: 'Map', icon: 'globe', enabled: !!address, run: showMap },
    photoCommand(() => ({ rp: jobNumber, table: 'removal', ref: contactType, item: contactId, desc: description })),
    { ...imagesCommand(() => ({ rp: jobNumber, ref: contactType })), text: 'Image' },
    { text: 'Email', icon: 'email', visible: message.hasEmail, enabled: !!emailAddress, run: writeEmail },
  ];
}

export const dspDetailsForm = {
  details,
  commands: createCommands,
  show: ({ visit }: PageEvent): Promise<void> => visit.loadNowAndAfterSync(load),
  hide: (): void => details.clear(),
};
