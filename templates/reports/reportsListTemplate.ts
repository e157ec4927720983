import { html } from 'lit';
import { icon } from '#core/view/controls/icons';
import type { Code } from '#database/rows';
import { translate } from '#session/language/translation';

export const row = ({ cdesc }: Code) => html`<div><b>${translate(cdesc)}</b></div>${icon('reports')}`;
