/** Gives tests and measurements the very modules that the running app uses. */
export { sql } from '../scripts/device/sql/sql';
export { bareSql } from './bench/bare';
