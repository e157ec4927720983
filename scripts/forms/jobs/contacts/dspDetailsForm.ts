import { map } from '#core/maps/map';
import { imagesCommand, photoCommand } from '#core/media/photoViews';
import { loadMessage } from '#core/summary/contactViews';
import type { Command } from '#core/view/controls/commands';
import { message } from '#core/view/dialogs/message';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import { currentVisit } from '#core/view/pages/visit';
import type { Custcon } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { contactAddress } from '#templates/summary/detailsAddressTemplate';
import { editContact } from './editContact';

const details = new DataSource<Custcon>();

/**
 * Loads the selected contact. The job is checked as well, because the last selected contact may belong to another one.
 */
const load = () =>
  details.load(
    custcon.get([
      { name: 'tableID', op: 'key', val: bb.get('custcon_tableid') },
      { name: 'rpidnumber', op: 'key', val: current.removal.rnumber },
    ]),
  );

async function edit(contact: Custcon): Promise<void> {
  await currentVisit().throwIfEnded(editContact(contact));
  await load();
}

/** The buttons of a contact: edit it, show it on the map, take and show photos of the place, and write an e-mail. */
function createCommands(contact: Custcon): Command[] {
  const { rpidnumber: rp, cctype: ref, tableID: id, ccemail: emailAddress } = contact;
  const address = contactAddress(contact);
  const showMap = () => map.loadAddress([{ name: ref, address, pin: map.detectPin(ref) }]);
  const writeEmail = () => loadMessage('Email', emailAddress, { rp, table: 'custcon', id });
  return [
    { text: 'Edit', icon: 'edit', visible: () => isSettingOn('JobAddressesEditable'), run: () => edit(contact) },
    { text: 'Map', icon: 'globe', enabled: !!address, run: showMap },
    photoCommand(() => ({ rp, table: 'removal', ref, item: id, desc: `${rp} ${ref}` })),
    { ...imagesCommand(() => ({ rp, ref })), text: 'Image' },
    { text: 'Email', icon: 'email', visible: message.hasEmail, enabled: !!emailAddress, run: writeEmail },
  ];
}

/** The page with a single address or contact of the job. */
export const dspDetailsForm = {
  details,
  commands: createCommands,
  show: ({ visit }: PageEvent): Promise<void> => visit.loadAndFollowSync(load),
  hide: (): void => details.clear(),
};
