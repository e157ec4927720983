import { html, nothing } from 'lit';
import { toolbar } from '#core/view/controls/commands';
import { page } from '#core/view/pages/page';
import { objectForm } from '#forms/warehouse/object/objectForm';
import { translate } from '#session/language/translation';
import * as objectTemplate from '#templates/warehouse/objectTemplate';

/** Shows the details of the selected object, or says that none is selected. */
function objectCard() {
  const { shownObject } = objectForm;
  if (shownObject) return html`<div id="objectDiv" class="card">${objectTemplate.row(shownObject)}</div>`;
  return shownObject === null ? html`<p class="empty">${translate('No Item Selected')}</p>` : nothing;
}

/** The page with a single work of art or container of the warehouse. */
export default page(
  objectForm,
  { title: 'Object', forceTitle: true },
  () => html`${toolbar(objectForm.commands)}${objectCard()}`,
);
