import type { SaveRow } from '#database/database';
import { isSettingOn } from '#session/codes';
import { file } from './file';

/** Whether a file is never sent to the server. A setting can forbid sending the signatures of customers. */
export const isKeptOnDevice = ({ fitype: type }: { fitype?: unknown }): boolean =>
  type === 'Signature' && isSettingOn('StopSignatureSync');

/** Changes some columns of a stored file, such as a photo. The other columns stay as they are (`keep`). */
export async function changeFile(
  { tableID, fitype }: { tableID: number; fitype: string },
  newValues: SaveRow<'File'>,
): Promise<void> {
  await file.save({ ...newValues, tableID, keep: true }, { bypass: isKeptOnDevice({ fitype }) });
}
