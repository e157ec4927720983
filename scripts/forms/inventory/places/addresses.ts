import { html } from 'lit';
import { modals } from '#core/view/dialogs/modals';
import { DataSource } from '#core/view/lists/dataSource';
import { list } from '#core/view/lists/list';
import type { Contact } from '#database/rows';
import { custcon } from '#records/jobs/custcon';
import { current } from '#session/current';
import { strings } from '#session/formats/strings';
import { getText, translate, translateOfficeText } from '#session/language/translation';
import { selectedPlace } from '../state/selectedPlace';

const row = ({ cctype: kind, ccadd1, ccadd2, ccsuburb, ccpost }: Contact) => html`
  <div><b>${translateOfficeText(kind)}</b><span class="sub">${strings.arrayToString(', ', [ccadd1, ccadd2, ccsuburb, ccpost])}</span></div>`;

function addressList(id: string, heading: string, end: 'originAddress' | 'destinationAddress', addresses: Contact[]) {
  const rows = new DataSource<Contact>();
  rows.set(addresses);
  // An address is identified by its kind, such as "Uplift", in the company's own words (`getText`).
  rows.select(addresses.find(({ cctype: kind }) => getText(kind) === selectedPlace[end]));
  const selectAddress = (address: Contact) => {
    const { cctype: kind } = address;
    selectedPlace[end] = getText(kind);
    rows.select(address);
  };
  return html`<h3 class="heading">${translate(heading)}</h3>
    ${list(id, { rows, template: { row }, onTap: selectAddress, emptyText: 'This job has no addresses yet.' })}`;
}

export async function chooseItemAddresses(): Promise<void> {
  const { rnumber: jobNumber } = current.removal;
  const addresses = await custcon.get({ rp: jobNumber, isDSPNot: 'Y' }); // without service providers
  const originList = addressList('invAddressFromList', 'From', 'originAddress', addresses);
  const destinationList = addressList('invAddressToList', 'To', 'destinationAddress', addresses);
  await modals.show(() => ({
    id: 'invAddressList',
    title: `${translate(selectedPlace.originAddress)} - ${translate(selectedPlace.destinationAddress)}`,
    content: html`${originList}${destinationList}`,
  }));
}
