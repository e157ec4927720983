import { expect, test, vi } from 'vitest';
import { screen } from '#device/screen';
import type { ReportDocument } from '#forms/reports/preview/reportDocument';
import { storeAsPdf } from '#forms/reports/preview/storedReport';
import { file } from '#records/files/file';
import { JOB } from '../testDevice';
import { device, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

vi.mock('#core/pdf/prepareReport', () => ({ prepareReport: async () => async () => 'JVBERi0=' }));
vi.mock('#core/pdf/engine/layout/appStyles', () => ({ readAppStyles: async () => [] }));
const body = { querySelectorAll: () => [], innerHTML: '' } as unknown as Element;
vi.stubGlobal('document', { implementation: { createHTMLDocument: () => ({ createElement: () => body }) } });
vi.spyOn(screen, 'isLandscape').mockReturnValue(false);

const requestFor = (box: string) => ({ ref: `Docket_${box}`, desc: box, isJob: true, rp: JOB, ddid: '' });
const paper: ReportDocument = {
  mark: 'sameWords',
  body,
  settings: {},
  requests: { canvasSigClient: requestFor('client'), canvasSigStaff: requestFor('crew') },
  params: { desc: 'Docket', rp: JOB, ddid: '' },
};

async function sign(box: string): Promise<void> {
  const { ref, desc } = requestFor(box);
  const picture = file.create({ rp: JOB, type: 'Signature', ref, desc, data: `data:image/png;base64,${box}` });
  await file.save({ ...picture, fimark: paper.mark });
  await storeAsPdf(paper);
}

async function sendFiles(): Promise<void> {
  while ((await device.pendingChanges()).length) expect(await device.send({ fileSync: true })).toBe(true);
}

test('what two people have had signed on two phones stands on both, whatever the office writes on it', async () => {
  const order = ['JS', 'KB'];
  await workOnBothPhones([], (name) => sign(name === 'JS' ? 'client' : 'crew'));
  for (const name of [...order, ...order]) {
    await switchToPhoneOf(name);
    await syncJob();
    await sendFiles();
    for (const { fiid = '' } of await device.officeRows('File', { rpidnumber: JOB }))
      await device.editOfficeRows('File', { fiid, fidetails: name === 'JS' ? 'Filed by Ann' : '' });
  }
  const signed = (await device.officeRows('File', { rpidnumber: JOB })).filter(({ fitype }) => fitype === 'Report');
  expect(signed).toHaveLength(2);
  for (const name of order) {
    await switchToPhoneOf(name);
    await syncJob();
    await storeAsPdf({ ...paper, mark: 'otherWords' });
    const papers = (await file.getByRp(JOB)).filter(({ fitype }) => fitype === 'Report');
    expect(papers.map(({ fiid }) => fiid).sort()).toEqual([...signed.map(({ fiid }) => fiid), ''].sort());
  }
});
