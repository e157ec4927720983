import { html } from 'lit';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { Custcon } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { current } from '#session/current';
import { strings } from '#session/formats/strings';
import { getText, translate, translateOfficeText } from '#session/language/translation';
import { selectedPlace } from '../state/selectedPlace';

const row = ({ cctype, ccadd1, ccadd2, ccsuburb, ccpost }: Custcon) => html`
  <div><b>${translateOfficeText(cctype)}</b><span class="sub">${strings.arrayToString(', ', [ccadd1, ccadd2, ccsuburb, ccpost])}</span></div>`;

/** Returns one of the two lists in the window. A tap selects the address from which or to which new lines are moved. */
function addressList(id: string, heading: string, end: 'originAddress' | 'destinationAddress', addresses: Custcon[]) {
  const rows = new DataSource<Custcon>();
  rows.set(addresses);
  rows.select(addresses.find(({ cctype }) => getText(cctype) === selectedPlace[end]));
  const selectAddress = (address: Custcon) => {
    selectedPlace[end] = getText(address.cctype);
    rows.select(address);
  };
  return html`<h3 class="heading">${translate(heading)}</h3>
    ${list(id, { rows, template: { row }, onTap: selectAddress, emptyText: 'This job has no addresses yet.' })}`;
}

/**
 * Opens the window in which the user selects two addresses of the job: where new lines come from, and where they go.
 */
export async function chooseItemAddresses(): Promise<void> {
  const addresses = await custcon.get({ rp: current.removal.rnumber, isDSPNot: 'Y' });
  const originList = addressList('invAddressFromList', 'From', 'originAddress', addresses);
  const destinationList = addressList('invAddressToList', 'To', 'destinationAddress', addresses);
  await modals.show(() => ({
    id: 'invAddressList',
    title: `${translate(selectedPlace.originAddress)} - ${translate(selectedPlace.destinationAddress)}`,
    content: html`${originList}${destinationList}`,
  }));
}
