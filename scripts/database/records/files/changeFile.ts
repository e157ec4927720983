import type { SaveRow } from '#database/database';
import { isSettingOn } from '#session/codes';
import { file } from './file';

/** Whether a file is never sent to the office. Some companies want this for the signatures of their customers. */
export const isKeptOnDevice = ({ fitype }: { fitype?: unknown }): boolean =>
  fitype === 'Signature' && isSettingOn('StopSignatureSync');

/** Changes only these columns of a file. It stays with its job and its diary entry. */
export async function changeFile(
  { tableID, fitype }: { tableID: number; fitype: string },
  columns: SaveRow<'File'>,
): Promise<void> {
  await file.save({ ...columns, tableID, keep: true }, { bypass: isKeptOnDevice({ fitype }) });
}
