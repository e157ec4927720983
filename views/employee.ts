import { html } from 'lit';
import { addressMapButton } from '#core/maps/mapButton';
import { labelledValues } from '#core/view/controls/labelledValues';
import { page } from '#core/view/pages/page';
import { current } from '#session/current';
import { strings } from '#session/formats/strings';
import { translate } from '#session/language/translation';
import { joinWithDashes } from '#values/text/strings';

/** The page with the user's own name and address. They come from the list of staff, and can't be changed here. */
export default page({}, { title: 'Employee' }, () => {
  const { payid, cdesc, cadd1, cadd2, csuburb, cpost, cemail, cphone } = current.user;
  return html`
    <section class="card" id="employeeDiv">
      <h2>${joinWithDashes(payid, cdesc)}</h2>
      ${labelledValues([
        ['Name', cdesc],
        ['Address', strings.arrayToString('\n', [cadd1, cadd2, csuburb, cpost])],
        ['Email', cemail],
        ['Mobile', cphone],
      ])}
      ${addressMapButton('Address', [cadd1, cadd2, csuburb, cpost], { always: true })}
    </section>
    <p class="empty">${translate('Only the office can change these details.')}</p>`;
});
