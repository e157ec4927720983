/*
 * Gathers functions and state from the session, sync, user and database modules into one object,
 * so that a screen needs a single import. Nearly everything is copied once, when this module
 * loads: `current` is the same object that the session modules change, but an exported variable
 * that is reassigned later would keep its old value here. The spread modules come after the single
 * names, so an export with the same name replaces the earlier entry, and a later spread replaces
 * an earlier one. Only `diaries` is looked up anew at each access.
 */
import { setCurrentDiary, setCurrentRemoval } from '../../database/records/currentJob';
import { language } from '../../database/records/language';
import { loadCodes, loadCodesAll, loadLanguages } from '../../database/records/loadCodes';
import { bb } from '../session/bb';
import { setFooter, setHelp } from '../session/chrome';
import {
  getBuffer,
  getBufferList,
  getSetting,
  getSMSTemplate,
  getSysParam,
  isSettingApplicable,
  setBuffer,
  setSetting,
} from '../session/codes';
import { current, getCurrentDiary, getCurrentRemoval, setCurrentDefaults, setDiary } from '../session/current';
import * as login from '../session/login';
import * as resize from '../session/resize';
import * as telemetry from '../session/telemetry';
import { getText, reverseText, shouldTranslate, translate } from '../session/translation';
import { addWorker } from '../sync/addWorker';
import { sync } from '../sync/sync';
import { resetSyncWorkers, syncWorker } from '../sync/timers';
import * as settings from '../user/settings';
import * as fineArt from './fineArt';
import { init } from './init';
import { navToStart } from './startPage';
import { startTeamViewer } from './support';
import { resetGeoEvent } from './tracking';

/** All that the core offers to the screens, under one name. Lower floors import the file they need. */
export const global = {
  current,
  getCurrentRemoval,
  getCurrentDiary,
  setCurrentRemoval,
  setCurrentDiary,
  setDiary,
  setCurrentDefaults,
  getBuffer,
  getBufferList,
  getSetting,
  getSMSTemplate,
  getSysParam,
  isSettingApplicable,
  setBuffer,
  setSetting,
  loadCodes,
  loadCodesAll,
  syncCode: sync.syncCode,
  loadLanguages,
  translate,
  shouldTranslate,
  getText,
  reverseText,
  translatePage: language.translatePage,
  translateSearch: language.translateSearch,
  setFooter,
  setHelp,
  startTeamViewer,
  init,
  navToStart,
  syncWorker,
  resetSyncWorkers,
  addWorker,
  resetGeoEvent,
  ...login,
  ...telemetry,
  ...resize,
  ...fineArt,
  ...settings,
  /** The visits that the diary lists, by `ddid` and in their order: the workflow leads from one to the next. */
  get diaries(): string[] {
    // Before a list is stored, this gives a new empty array that isn't kept, so an entry pushed to
    // it is lost. Assign a whole list instead.
    return bb.get<string[]>('diaries') || [];
  },
  set diaries(listed: string[]) {
    bb.set('diaries', listed);
  },
};
