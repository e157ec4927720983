import { html, render } from 'lit';
import { signature } from '#core/media/signature';
import { type Author, authorNow, exportToPdf, hasGone } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';
import { presentNumber } from '#database/reading/jobNumbers';
import type { File } from '#database/rows';
import { whereKnown } from '#records/base/filter';
import { file } from '#records/files/file';
import { filedAs, replacedBy } from '#records/files/paperMarks';
import { signatureLines } from '#templates/reports/reportJobFooterTemplate';
import { digest } from '#values/text/digest';
import { turns } from '#values/turns';
import type { Built } from '../build/build';
import { type Paper, paperOf } from './paper';

type Stored = Pick<File, 'tableID'>;

/** The signatures that were given for this paper, by the id of their box. */
async function signaturesOf({ requests, mark }: Paper) {
  const given = await Promise.all(
    Object.entries(requests).map(async ([id, request]) => {
      const row = await signature.find({ ...request, paper: mark });
      return row ? [[id, row] as const] : [];
    }),
  );
  return new Map(given.flat());
}

export const countSignatures = async (paper: Paper): Promise<number> => (await signaturesOf(paper)).size;

type Signatures = Awaited<ReturnType<typeof signaturesOf>>;

/**
 * The same signatures on the same paper are one document, however often the report is opened. Their files are called after
 * the job, which may have got its number since.
 */
async function markWith({ mark }: Paper, signatures: Signatures): Promise<string> {
  const names = [...signatures.values()].map(({ fifilename, rpidnumber }) => fifilename.replace(rpidnumber, ''));
  const words = await Promise.all(names.map(async (name) => (await digest(name)).slice(0, 8)));
  return [mark, ...words].join(' ');
}

async function print(paper: Paper, signatures: Signatures, author: Author): Promise<Stored | undefined> {
  const { body, settings, params } = paper;
  const { rp = '', desc } = params;
  const mark = await markWith(paper, signatures);
  const found = await file.getDetails({ table: 'Reports', desc, ...whereKnown({ rp }) });
  // An empty key is no condition to the database, and brings the reports of all jobs.
  const earlier = found.filter(({ rpidnumber }) => rpidnumber === presentNumber(rp));
  const same = filedAs(earlier, mark);
  if (same) return same;
  const pictureIn = (box = '') => {
    const row = signatures.get(box);
    return row ? html`<img src=${file.getUrl(row) || ''} alt="">` : '';
  };
  for (const box of body.querySelectorAll<HTMLElement>('.reportCanvas')) render(pictureIn(box.dataset.id), box);
  if (hasGone(author)) return undefined;
  const [row] =
    (await exportToPdf({
      ...params,
      author,
      content: body,
      mark,
      existingID: replacedBy(earlier, mark)?.tableID,
      template: reportExporttoPDFTemplate(signatureLines(settings, ({ id }) => pictureIn(id))),
      headerID: 'TavuReportHeader',
      footerID: 'TavuReportFooter',
      headerfooter: settings.headerfooter || 'Both',
      printSignaturesOnEveryPage: settings.printsignaturesoneverypage === 'Yes',
    })) ?? [];
  return row;
}

/** Shared by all reports: the row to replace is known only once the PDF before is stored. */
const inTurn = turns();

/** Files the paper as a PDF, with the signatures that were given for it. Answers nothing after a failure. */
export function storePaper(paper: Paper): Promise<Stored | undefined> {
  const author = authorNow();
  // Read at once: by its turn, the next opening may have cleared them.
  const signatures = signaturesOf(paper);
  signatures.catch(() => undefined);
  return inTurn(async () => print(paper, await signatures, author)).catch((error) => void file.err(error));
}

const newest = new WeakMap<Built, Promise<Paper>>();

export interface Printing {
  paper: Promise<Paper>;
  /** Nothing after a failure, or when a newer state of the report has come before its turn. */
  stored: Promise<Stored | undefined>;
}

/** Files the report as it stands now. */
export function storeReport(built: Built): Printing {
  const author = authorNow();
  const paper = paperOf(built);
  newest.set(built, paper);
  const given = paper.then(signaturesOf);
  given.catch(() => undefined);
  const store = async () => {
    const [ready, signatures] = await Promise.all([paper, given]);
    // What was signed is always filed; of all other states only the last is of use.
    return signatures.size || newest.get(built) === paper ? print(ready, signatures, author) : undefined;
  };
  return { paper, stored: inTurn(store).catch((error) => void file.err(error)) };
}
