import { html, nothing } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Moved } from '#forms/warehouse/records/objectRecords';
import { translate } from '#session/language/translation';

export const unconfirmed = ({ isUnconfirmed }: Moved) =>
  isUnconfirmed
    ? html`<p class="state objectUnconfirmed">${icon('time')}${translate('Move not confirmed by the office yet')}</p>`
    : nothing;
