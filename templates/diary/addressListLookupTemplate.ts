import '#styles/work/diary.css';
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Contact } from '#database/rows';
import { strings } from '#session/formats/strings';
import { translateOfficeText } from '#session/language/translation';

export function row(contact: Contact) {
  const { cctype: type, cccontact: contactPerson, ccemail: email } = contact;
  const addressLines = [contact.ccadd1, contact.ccadd2, contact.ccsuburb, contact.ccpost];
  return html`
    <div class="diaryAddress">
      <b>${translateOfficeText(type)}</b>
      ${labelledValues([
        ['Address', strings.arrayToString('\n', addressLines)],
        ['Contact', contactPerson],
        ['Email', email],
      ])}
    </div>
    ${icon('next')}`;
}
