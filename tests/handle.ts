/** Gives tests and measurements the very modules that the running app uses. */
export { global } from '../scripts/core/app/global';
export { navigate } from '../scripts/core/navigation/navigate';
export { sync } from '../scripts/core/sync/sync';
export { user } from '../scripts/core/user/user';
export { database } from '../scripts/database/database';
export { chat } from '../scripts/database/records/chat';
export { diary } from '../scripts/database/records/diary';
export { remcost } from '../scripts/database/records/remcost';
export { removal } from '../scripts/database/records/removal';
export { sql } from '../scripts/device/sql/sql';
export * as bench from './bench/inPage';
