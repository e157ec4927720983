import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { objectForm } from '#forms/warehouse/object/objectForm';
import { translate } from '#session/language/translation';
import * as objectTemplate from '#templates/warehouse/objectTemplate';

function objectCard() {
  const { shownObject } = objectForm;
  if (shownObject) return html`<div id="objectDiv" class="card">${objectTemplate.row(shownObject)}</div>`;
  return shownObject === null ? html`<p class="empty">${translate('No Item Selected')}</p>` : nothing;
}

export default page(
  objectForm,
  { title: 'Object', forceTitle: true },
  () => html`${toolbar(objectForm.commands)}${objectCard()}`,
);
