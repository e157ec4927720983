/*
 * Lists the charges of a job below a title and captions. Header and rows share the class
 * "summaryWide", and one value each.
 */
import { html, type TemplateResult } from 'lit';
import type { Custinvd } from '#database/rows';
import { UNPRICED } from '#records/items/adding/itemFigures';
import { strings } from '#session/formats/strings';
import { inWords, translate } from '#session/language/translation';
import { captions, line, title } from './cells';

export const header = (): TemplateResult =>
  html`${title('Charges')}${captions(translate('Description'), ['Value'], 'summaryWide')}`;

/**
 * An empty value is replaced by `UNPRICED` before it is formatted.
 */
export const row = ({ ciddesc, cidvalue }: Custinvd): TemplateResult =>
  line(inWords(ciddesc), [strings.num(cidvalue || UNPRICED)], 'summaryWide');
