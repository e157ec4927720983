import { html } from 'lit';
import { richText } from '#core/view/controls/richText';
import { page } from '#core/view/pages/page';
import type { Code } from '#database/rows';
import { helpDetailsForm as form } from '#forms/help/helpDetailsForm';
import { translate } from '#session/language/translation';
import { helper } from '#values/helper';

const helpDetailsTemplate = ({ cdesc, ccomments }: Code) => html`
  <h2>${translate(cdesc)}</h2>
  <div class="readingText">${richText(helper.toHtml(translate(ccomments || 'Under Construction . . .')))}</div>`;

export default page(form, { title: 'Help Item' }, () => form.markup(helpDetailsTemplate));
