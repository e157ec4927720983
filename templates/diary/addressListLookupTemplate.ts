import '#styles/work/diary.css';
import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import { labelledValues } from '#core/view/controls/labelledValues';
import type { Custcon } from '#database/rows';
import { strings } from '#session/formats/strings';
import { translateOfficeText } from '#session/language/translation';

/** One of the job's addresses in the list from which the user selects the address of a diary entry. */
export const row = ({ cctype, ccadd1, ccadd2, ccsuburb, ccpost, cccontact, ccemail }: Custcon) => html`
  <div class="diaryAddress">
    <b>${translateOfficeText(cctype)}</b>
    ${labelledValues([
      ['Address', strings.arrayToString('\n', [ccadd1, ccadd2, ccsuburb, ccpost])],
      ['Contact', cccontact],
      ['Email', ccemail],
    ])}
  </div>
  ${icon('next')}`;
