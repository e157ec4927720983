import type { Code, Diary, Removal } from './rows';

/** Completes the rows that the session holds with the columns of their tables. */
declare module '#session/rows' {
  interface CodeRow extends Code {}
  interface RemovalRow extends Removal {}
  interface DiaryRow extends Diary {}
}
