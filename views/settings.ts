/*
 * Lists the settings of the form and hands a tapped one to `form.settings`. The page has two
 * titles, and its parameters decide which one applies.
 */
import '#styles/core/tools.css';
import { list } from '#core/view/lists/list';
import { page } from '#core/view/pages/page';
import { settingsForm as form, isPersonalisePage } from '#forms/tools/settings/settingsForm';
import * as settingsListTemplate from '#templates/tools/settingsListTemplate';

export default page(form, { title: (params) => (isPersonalisePage(params) ? 'Personalise' : 'Settings') }, () =>
  list('settingsList', {
    rows: form.settings,
    template: settingsListTemplate,
    // An arrow function keeps `form.settings` as `this` of `select`. Passing the method itself
    // would lose it.
    onTap: (setting) => form.settings.select(setting),
    searchable: true,
    emptyText: 'Your office has no settings for you to change.',
  }),
);
