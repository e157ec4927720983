import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { ReferenceData } from '#database/rows';
import { translate } from '#session/language/translation';

export const row = ({ cdesc: name }: ReferenceData) => html`<div><b>${translate(name)}</b></div>${icon('reports')}`;
