import type { SaveRow } from '#database/database';
import { isSettingOn } from '#session/codes';
import { file } from './file';

/** Some companies keep their customers' signatures from ever leaving the device. */
export const isKeptOnDevice = ({ fitype }: { fitype?: unknown }): boolean =>
  fitype === 'Signature' && isSettingOn('StopSignatureSync');

/** Changes these columns and no others: the file keeps its job, its diary entry and its links. */
export async function changeFile(of: { tableID: number; fitype: string }, columns: SaveRow<'File'>): Promise<void> {
  await file.save({ ...columns, tableID: of.tableID, keep: true }, { bypass: isKeptOnDevice(of) });
}
