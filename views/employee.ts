/*
 * Shows the signed-in user's own number, name, address and contact details, with a button for the
 * address on a map. The values come from current.user and cannot be edited here, so the page needs
 * no form of its own and passes an empty one.
 */
import { html } from 'lit';
import { addressMapButton } from '#core/maps/mapButton';
import { labelledValues } from '#core/view/controls/labelledValues';
import { page } from '#core/view/pages/page';
import { current } from '#session/current';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

export default page({}, { title: 'Employee' }, () => {
  const { payid: employeeNumber, cdesc: name, cemail: email, cphone: phone } = current.user;
  const { cadd1: addressLine1, cadd2: addressLine2, csuburb: town, cpost: postcode } = current.user;
  // One array serves both the address text and the map button, so the two cannot differ.
  const addressLines = [addressLine1, addressLine2, town, postcode];
  return html`
    <section class="card" id="employeeDiv">
      <h2>${joinWithDashes(employeeNumber, name)}</h2>
      ${labelledValues([
        ['Name', name],
        ['Address', strings.arrayToString('\n', addressLines)],
        ['Email', email],
        ['Mobile', phone],
      ])}
      ${addressMapButton('Address', addressLines, { always: true })}
    </section>
    <p class="empty">${translate('Only the office can change these details.')}</p>`;
});
