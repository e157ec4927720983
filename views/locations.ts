import '#styles/work/warehouse.css';
import { html } from 'lit';
import { button, toolbar } from '#core/view/controls/commands';
import { scanInput } from '#core/view/controls/scanInput';
import { emptyMessage } from '#core/view/lists/emptyMessage';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { locationsForm as form } from '#forms/warehouse/locate/locationsForm';
import { translate } from '#session/language/translation';
import * as objectsSearchTemplate from '#templates/warehouse/objectsSearchTemplate';

function objectList() {
  if (!form.objects.isLoaded) return html`<p class="empty">${translate('Scan or choose a location.')}</p>`;
  if (!form.objects.rows.length) return emptyMessage(['No Objects', 'No Objects are in the selected Location']);
  return list('locationObjecstList', {
    rows: form.objects,
    template: objectsSearchTemplate,
    searchable: true,
    emptyText: '',
  });
}

export default page(
  form,
  { title: 'Locations', forceTitle: true },
  () => html`
    ${toolbar([{ text: 'Locate Item', icon: 'extraLocation', run: () => form.locate() }])}
    ${scanInput({
      id: 'storageNumber',
      label: 'Search:',
      value: form.state.text,
      onInput: (text) => Object.assign(form.state, { text }),
      onEnter: () => form.search(),
      extraControl: button({ text: 'Choose Location', icon: 'search', iconOnly: true, run: form.lookup }),
    })}
    <div class="objectHeading"><h2>${translate('Objects in Location')}</h2></div>
    ${objectList()}`,
);
