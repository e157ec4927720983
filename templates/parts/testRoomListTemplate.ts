import { html, type TemplateResult } from 'lit';
import { icon } from '#core/view/controls/icons';

export const row = (room: { name: string }): TemplateResult => html`<div>${room.name}</div>${icon('next')}`;
