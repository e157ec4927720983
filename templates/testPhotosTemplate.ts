import { html, type TemplateResult } from 'lit';
import { icon } from '../scripts/core/view/icons';

export const row = (photo: { name: string }): TemplateResult => html`${icon('camera')}<div><b>${photo.name}</b></div>`;
