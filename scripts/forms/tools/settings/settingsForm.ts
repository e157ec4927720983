import { pickColour } from '#core/media/drawing/colours';
import { addReason } from '#core/sync/requests/syncDialogs';
import { showActionSheet } from '#core/view/dialogs/actionSheet';
import { message } from '#core/view/dialogs/message';
import { checkNetwork } from '#core/view/dialogs/networkCheck';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent, PageQuery } from '#core/view/pages/page';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { isSettingOn } from '#session/codes';
import { pickBackground } from './background';
import { changeSetting, resetSettings } from './changeSetting';
import { arrangeSettings } from './settingsList';

/** There are two pages with settings: "personalise" is for the look of the app, the other one for the rest. */
export const isPersonalisePage = ({ type }: PageQuery): boolean => type === 'personalise';

export const effectiveValue = ({ cvalue, ckeyaction }: ReferenceData): string => cvalue || ckeyaction;

const settings = new DataSource<ReferenceData>({ search: ['cdesc'] });
let query: PageQuery = {};

async function readSettings(): Promise<ReferenceData[]> {
  const conditions = [
    { name: 'cdefaultview', op: isPersonalisePage(query) ? 'eq' : 'neq', val: 'Personalise' },
  ] as const;
  return arrangeSettings(await code.get({ type: 'Setting', conditions }), isSettingOn('ShowAdmin'));
}

const load = () => settings.load(readSettings());

async function resetToDefaults(): Promise<void> {
  const question = 'Are you sure you want to reset all settings to defaults?';
  if (!(await message.askYesNo(question, { title: 'Refresh Settings?', danger: true })) || !checkNetwork()) return;
  const result = await spinner.showDuring(resetSettings);
  await load();
  if (result.outcome === 'done')
    return void (await message.alert('Settings have now been Reset.', { title: 'Settings Reset' }));
  const failure = addReason('Your settings could not be reset. Please try again later.', result);
  await message.alert(failure, { title: 'Settings' });
}

/** Some values start an action instead: "Choose" opens the photo library, and "Reset" resets all settings. */
async function saveSetting(setting: ReferenceData, value: string | undefined): Promise<void> {
  const { ccode: name } = setting;
  if (value === 'Choose' && name.startsWith('BackgroundImage')) return saveSetting(setting, await pickBackground());
  if (value === 'Reset' && ['ResetDefaults', 'ResetPersonaliseDefaults'].includes(name)) return resetToDefaults();
  try {
    if (value === undefined || value === 'Cancel' || value === 'Choose') return;
    const isAccepted = await changeSetting(setting, value);
    if (!isAccepted) message.popup('The theme decides this. Switch the theme off first.', 'long');
    // Clear the search after the language has changed, because the typed text is in the old language.
    if (name === 'TavuLanguage') settings.search('');
  } finally {
    // Load the settings also after a failure. Otherwise a switch would show a value that wasn't saved.
    await load();
  }
}

export const settingsForm = {
  settings,
  save: saveSetting,

  async show({ params }: PageEvent): Promise<void> {
    query = params;
    settings.clear();
    await load();
  },
  reset: () => settings.clear(),

  async set(setting: ReferenceData): Promise<void> {
    const { cprogram: choices, cdesc: title } = setting;
    await saveSetting(setting, await showActionSheet((choices || 'Yes,No,NA').split(','), title));
  },
  chooseColour: async (setting: ReferenceData) => saveSetting(setting, await pickColour(effectiveValue(setting))),
};
