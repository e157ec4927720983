import { html, nothing } from 'lit';
import { translate } from '#session/language/translation';

export type EmptyText = string | readonly [heading: string, explanation: string];

/**
 * Lists show this by themselves. Use this function for pages without a list, or for pages that show something else
 * instead of their list.
 */
export function emptyMessage(emptyText: EmptyText) {
  const [heading, explanation] = typeof emptyText === 'string' ? ['', emptyText] : emptyText;
  if (!explanation) return nothing;
  return html`<div class="empty">${heading ? html`<h2>${translate(heading)}</h2>` : nothing}<p>${translate(explanation)}</p></div>`;
}
