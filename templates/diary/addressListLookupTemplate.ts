import '#styles/work/diary.css';
import { html } from 'lit';
import { facts } from '#core/view/controls/facts';
import { icon } from '#core/view/controls/icons';
import type { Custcon } from '#database/rows';
import { strings } from '#session/formats/strings';
import { inWords } from '#session/language/translation';

export const row = ({ cctype, ccadd1, ccadd2, ccsuburb, ccpost, cccontact, ccemail }: Custcon) => html`
  <div class="diaryAddress">
    <b>${inWords(cctype)}</b>
    ${facts([
      ['Address', strings.arrayToString('\n', [ccadd1, ccadd2, ccsuburb, ccpost])],
      ['Contact', cccontact],
      ['Email', ccemail],
    ])}
  </div>
  ${icon('next')}`;
