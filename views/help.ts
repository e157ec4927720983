import { html } from 'lit';
import { buttonGroup } from '#core/view/controls/commands';
import { list, searchBox } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { helpForm as form } from '#forms/help/helpForm';
import { translate } from '#session/language/translation';
import * as helpListTemplate from '#templates/help/helpListTemplate';
import '#styles/shared/reading.css';

const whyEmpty = ({ searchText } = form.entries): string =>
  searchText ? translate('Nothing found for "%1".', searchText) : 'The office has written no help of this kind.';

export default page(
  form,
  { title: 'Help' },
  () => html`
    ${buttonGroup(form.tabs)}
    ${searchBox(form.entries)}
    ${list('helpList', { rows: form.lines, template: helpListTemplate, tap: form.open, empty: whyEmpty() })}`,
);
