import type { SaveRow } from '#database/database';
import { isSettingOn } from '#session/codes';
import { file } from './file';

export const isKeptOnDevice = ({ fitype: type }: { fitype?: unknown }): boolean =>
  type === 'Signature' && isSettingOn('StopSignatureSync');

export async function changeFile(
  { tableID, fitype }: { tableID: number; fitype: string },
  newValues: SaveRow<'File'>,
): Promise<void> {
  await file.save({ ...newValues, tableID, keep: true }, { bypass: isKeptOnDevice({ fitype }) });
}
