import { afterEach, expect, test, vi } from 'vitest';
import { web } from '#core/sync/wire/web';
import { language } from '#records/codes/language';
import { getBuffer } from '#session/codes';
import { translate } from '#session/language/translation';
import { startDeviceWithJobs, withSetting } from '../testDevice';

const device = await startDeviceWithJobs();

afterEach(() => vi.restoreAllMocks());

/** The practice office keeps these for a full download; others send them with any reply. */
async function receive(news: object): Promise<void> {
  vi.spyOn(web, 'post').mockResolvedValueOnce(JSON.stringify(news));
  expect(await device.send()).toBe(true);
}

test('a translation holds as soon as it has come, and until the office takes it back', async () => {
  const words = { rowid: '990001', l1: 'Harp' };
  await withSetting('TavuLanguage', 'German', async () => {
    await receive({ Language: [{ ...words, [`l${getBuffer('Language', 'German').record.csort}`]: 'Harfe' }] });
    expect(translate('Harp')).toBe('Harfe');
    await receive({ Language: [{ ...words, lsyncstatus: 'D' }] });
    expect(translate('Harp')).toBe('Harp');
  });
  expect(await language.get([{ name: 'l1', op: 'eq', val: 'Harp' }])).toEqual([]);
});
