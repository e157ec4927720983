import type { Code, Diary, Removal } from './rows';

/**
 * The session has copies of the current user, job and diary entry. This adds the columns of their tables to the types
 * of these copies.
 */
declare module '#session/rows' {
  interface CodeRow extends Code {}
  interface RemovalRow extends Removal {}
  interface DiaryRow extends Diary {}
}
