export interface ChangeRow {
  tableID: number;
  stable: string;
  sid: string;
  /** The job's number, or the key of a day: "2026-03-01", "2026-03-01-1". */
  sfk: string;
  sstatus: 'A' | 'M' | 'D';
  sdata: string;
  /** When it last went out; "" when it did not, or the office has refused it since. */
  lastupdated?: string;
}

export const isNewJob = ({ stable, sstatus }: ChangeRow): boolean => stable === 'Removal' && sstatus === 'A';

/** The record that an entry of the log is about. */
export const recordKeyOf = ({ stable, sid }: Pick<ChangeRow, 'stable' | 'sid'>): string => `${stable}/${sid}`;
