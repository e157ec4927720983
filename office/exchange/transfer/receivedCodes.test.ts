import { afterEach, expect, test, vi } from 'vitest';
import { web } from '#core/sync/wire/web';
import { language } from '#records/codes/language';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { startDeviceWithJobs, withSetting } from '../testDevice';

const device = await startDeviceWithJobs();

afterEach(() => vi.restoreAllMocks());

/** Some offices send new translations with any reply, but the practice office only with a full download. */
async function receiveRows(rowsByTable: object): Promise<void> {
  vi.spyOn(web, 'post').mockResolvedValueOnce(JSON.stringify(rowsByTable));
  expect(await device.send()).toBe(true);
}

test('a translation from the office is used as soon as it arrives, and no longer after the office has deleted it', async () => {
  const translation = { rowid: '990001', l1: 'Harp' };
  await withSetting('TavuLanguage', 'German', async () => {
    // The column of a language is "l" with the number of the language, such as "l2".
    const germanColumn = `l${getBuffer('Language', 'German').record.csort}`;
    await receiveRows({ Language: [{ ...translation, [germanColumn]: 'Harfe' }] });
    expect(translate('Harp')).toBe('Harfe');
    await receiveRows({ Language: [{ ...translation, lsyncstatus: 'D' }] });
    expect(translate('Harp')).toBe('Harp');
  });
  expect(await language.get([{ name: 'l1', op: 'eq', val: 'Harp' }])).toEqual([]);
});
