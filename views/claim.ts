/*
 * Shows a fixed notice where a list of claims would stand, below an Add button that runs
 * claimForm.add. The page reads no claim rows.
 */
import { html } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { claimForm } from '#forms/tools/small/claimForm';
import { translate } from '#session/language/translation';

export default page(
  {},
  { title: 'Claim', forceTitle: true },
  () => html`
    ${toolbar([{ text: 'Add', icon: 'plus', primary: true, run: claimForm.add }])}
    <p id="claimList" class="empty">${translate('Claims are not kept on this device.')}</p>`,
);
