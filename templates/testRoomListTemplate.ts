import { html, type TemplateResult } from 'lit';
import { icon } from '../scripts/core/view/icons';

export const row = (room: { name: string }): TemplateResult => html`<div>${room.name}</div>${icon('next')}`;
