/*
 * Two people sign the same paper on two phones, one box each, before either phone knows of the
 * other's signature. The phones then take turns to exchange, finish their drafts and send files,
 * until one paper with both signatures should be left at the office and on both phones. The PDF
 * and the document are replaced by constants, because only the stored rows matter here.
 */
import { expect, test, vi } from 'vitest';
import { screen } from '#device/screen';
import { finishDrafts, keepDraft } from '#forms/reports/preview/drafts';
import type { Paper } from '#forms/reports/preview/paper';
import { countSignatures, storePaper } from '#forms/reports/preview/storedReport';
import { file } from '#records/files/file';
import { bothWork, device, exchange, orders, phoneOf } from './bothPhones';
import { JOB } from './testDevice';

vi.mock('#core/pdf/prepareReport', () => ({ prepareReport: async () => async () => 'JVBERi0=' }));
vi.mock('#core/pdf/engine/layout/appStyles', () => ({ appStyles: async () => [] }));
const body = { querySelectorAll: () => [], innerHTML: '' } as unknown as Element;
vi.stubGlobal('document', { implementation: { createHTMLDocument: () => ({ createElement: () => body }) } });
vi.spyOn(screen, 'isLandscape').mockReturnValue(false);

/**
 * The paper and `sign` both build their requests here, so a signature has the same `ref` as the
 * box it belongs to, such as "Docket_client".
 */
const requestFor = (box: string) => ({ ref: `Docket_${box}`, desc: box, isJob: true, rp: JOB, ddid: '' });
const paper: Paper = {
  mark: 'sameWords',
  body,
  settings: {},
  requests: { canvasSigClient: requestFor('client'), canvasSigStaff: requestFor('crew') },
  params: { desc: 'Docket', rp: JOB, ddid: '' },
  day: new Date().toISOString().slice(0, 10),
};

async function sign(box: string): Promise<void> {
  await keepDraft(paper);
  const { ref, desc } = requestFor(box);
  await file.save(
    file.create({ rp: JOB, type: 'Signature', ref, desc, details: paper.mark, data: `data:image/png;base64,${box}` }),
  );
  await storePaper(paper);
}

async function sendFiles(): Promise<void> {
  // One sending may leave files pending, so this repeats until none is left. The `expect` ends the
  // loop if a sending fails.
  while ((await device.pending()).length) expect(await device.send({ fileSync: true })).toBe(true);
}

test.each(orders)(
  'a paper that two people sign on two phones is one, with both signatures: %s sends first',
  async (...order) => {
    await bothWork([], (name) => sign(name === 'JS' ? 'client' : 'crew'));
    // Three turns for each phone, alternately. In the first turn, the phone that begins cannot
    // receive the other signature yet, so it needs a later one.
    for (const name of [...order, ...order, ...order]) {
      await phoneOf(name);
      await exchange();
      // Comes after the exchange, which may have brought the other person's signature, and before
      // the sending, which takes the result to the office.
      await finishDrafts();
      await sendFiles();
    }
    // Drafts are listed along with reports, so a draft that was left over would make the list too
    // long and fail the test.
    const papers = (rows: readonly { fitype?: string; fidetails?: string }[]) =>
      rows.flatMap(({ fitype, fidetails }) => (fitype === 'Report' || fitype === 'Draft' ? fidetails : []));
    const atOffice = papers(await device.rows('File', { rpidnumber: JOB }));
    expect(atOffice).toEqual([expect.stringMatching(/^Signed sameWords \S+ \S+$/)]);
    for (const name of order) {
      await phoneOf(name);
      expect(papers(await file.getByRp(JOB))).toEqual(atOffice);
      expect(await countSignatures(paper)).toBe(2);
    }
  },
);
