import { expect, test, vi } from 'vitest';
import { screen } from '#device/screen';
import type { ReportDocument } from '#forms/reports/preview/reportDocument';
import { storeAsPdf } from '#forms/reports/preview/storedReport';
import { file } from '#records/files/file';
import { JOB } from '../testDevice';
import { device, switchToPhoneOf, syncJob, workOnBothPhones } from './bothPhones';

// A PDF without any content is enough for this test.
vi.mock('#core/pdf/prepareReport', () => ({ prepareReport: async () => async () => 'JVBERi0=' }));
vi.mock('#core/pdf/engine/layout/appStyles', () => ({ readAppStyles: async () => [] }));
const body = { querySelectorAll: () => [], innerHTML: '' } as unknown as Element;
vi.stubGlobal('document', { implementation: { createHTMLDocument: () => ({ createElement: () => body }) } });
vi.spyOn(screen, 'isLandscape').mockReturnValue(false);

const createSignatureRequest = (signer: string) => ({
  ref: `Docket_${signer}`,
  desc: signer,
  isJob: true,
  rp: JOB,
  ddid: '',
});

const report: ReportDocument = {
  mark: 'sameWords',
  body,
  settings: {},
  requests: { canvasSigClient: createSignatureRequest('client'), canvasSigStaff: createSignatureRequest('crew') },
  params: { desc: 'Docket', rp: JOB, ddid: '' },
};

async function signReport(signer: string): Promise<void> {
  const { ref, desc } = createSignatureRequest(signer);
  const signature = file.create({ rp: JOB, type: 'Signature', ref, desc, data: `data:image/png;base64,${signer}` });
  await file.save({ ...signature, fimark: report.mark });
  await storeAsPdf(report);
}

async function sendFiles(): Promise<void> {
  while ((await device.pendingChanges()).length) expect(await device.send({ fileSync: true })).toBe(true);
}

test('if a report is signed on two phones, both PDFs are kept, and a new version replaces neither', async () => {
  const users = ['JS', 'KB'];
  await workOnBothPhones([], (name) => signReport(name === 'JS' ? 'client' : 'crew'));
  for (const name of [...users, ...users]) {
    await switchToPhoneOf(name);
    await syncJob();
    await sendFiles();
    // The office adds a note to each file, or removes it again.
    for (const { fiid = '' } of await device.officeRows('File', { rpidnumber: JOB }))
      await device.editOfficeRows('File', { fiid, fidetails: name === 'JS' ? 'Filed by Ann' : '' });
  }
  const signedPdfs = (await device.officeRows('File', { rpidnumber: JOB })).filter(({ fitype }) => fitype === 'Report');
  expect(signedPdfs).toHaveLength(2);
  for (const name of users) {
    await switchToPhoneOf(name);
    await syncJob();
    await storeAsPdf({ ...report, mark: 'otherWords' });
    const localPdfs = (await file.getByRp(JOB)).filter(({ fitype }) => fitype === 'Report');
    // The new PDF has no key of the office yet.
    expect(localPdfs.map(({ fiid }) => fiid).sort()).toEqual([...signedPdfs.map(({ fiid }) => fiid), ''].sort());
  }
});
