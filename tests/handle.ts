/** Gives tests and measurements the very modules that the running app uses. */

export { files } from '#core/media/files';
export { media } from '#core/media/media';
export { shrink } from '#core/media/photos/pictures';
export { print } from '#core/media/print';
export { signature } from '#core/media/signature';
export { navigate } from '#core/navigation/navigate';
export { syncWorker } from '#core/sync/requests/timers';
export { sync } from '#core/sync/sync';
export { barcode } from '#core/toolkit/barcode/barcode';
export { dynamicModal } from '#core/toolkit/editor/dynamicModal';
export { calc } from '#core/toolkit/keypad/calc';
export { dateSelect } from '#core/toolkit/keypad/dateSelect';
export { globalLookup } from '#core/toolkit/lookup/globalLookup';
export { user } from '#core/user/user';
export { database } from '#database/database';
export { sql } from '#device/sql/sql';
export { writeBackup } from '#forms/tools/backup/backupText';
export { loadCodesAll } from '#records/codes/loadCodes';
export { setCurrentDiary, setCurrentRemoval } from '#records/diary/currentJob';
export { diary } from '#records/diary/diary';
export { remcost } from '#records/items/remcost';
export { removal } from '#records/jobs/removal';
export { chat } from '#records/messages/chat';
export { mergeCodes, setSetting } from '#session/codes';
export { current } from '#session/current';
export * as bench from './bench/inPage';
export * as paper from './support/sampleReport';
