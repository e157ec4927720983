/*
 * Shows the title and text of one help item through form.markup. The text is translated before it
 * is turned into HTML, since the translation is looked up by the original text.
 */
import { html } from 'lit';
import { richText } from '#core/view/controls/richText';
import { page } from '#core/view/pages/page';
import type { ReferenceData } from '#database/rows';
import { helpDetailsForm as form } from '#forms/help/helpDetailsForm';
import { translate } from '#session/language/translation';
import { toHtml } from '#values/text/notes';

const helpDetailsTemplate = ({ cdesc: title, ccomments: text }: ReferenceData) => html`
  <h2>${translate(title)}</h2>
  <div class="readingText">${richText(toHtml(translate(text || 'Under Construction . . .')))}</div>`;

export default page(form, { title: 'Help Item' }, () => form.markup(helpDetailsTemplate));
