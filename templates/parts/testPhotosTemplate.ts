import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';

export const row = (photo: { name: string }): TemplateResult => html`${icon('camera')}<div><b>${photo.name}</b></div>`;
