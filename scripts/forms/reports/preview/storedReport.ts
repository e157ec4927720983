import { html, render } from 'lit';
import { signature } from '#core/media/signature';
import { filesOf, loadFileList } from '#core/media/stored/fileList';
import { type Author, currentAuthor, exportToPdf, hasSignedOut } from '#core/pdf/exportToPdf';
import { reportExporttoPDFTemplate } from '#core/pdf/reportExporttoPDFTemplate';
import { sync } from '#core/sync/sync';
import type { File } from '#database/rows';
import { findReplacedDocument, findSameDocument } from '#records/files/documentFingerprints';
import { file } from '#records/files/file';
import { signatureLines } from '#templates/reports/reportJobFooterTemplate';
import { createQueue } from '#values/queue';
import type { ReportDocument } from './reportDocument';

type Stored = Pick<File, 'tableID'>;

/** The signatures that were given for this paper, by the id of their box. */
export async function readSignatures({ requests }: ReportDocument) {
  const given = await Promise.all(
    Object.entries(requests).map(async ([id, request]) => {
      const row = await signature.find(request);
      return row ? [[id, row] as const] : [];
    }),
  );
  return new Map(given.flat());
}

type Signatures = Awaited<ReturnType<typeof readSignatures>>;

interface Occasion {
  isOnlyViewed?: boolean;
  /** Row id of a signature that was just taken back: no paper is to go out with it. */
  clearedSignature?: number;
}

async function print(
  { body, settings, params, mark: words }: ReportDocument,
  signatures: Signatures,
  author: Author,
  { isOnlyViewed, clearedSignature }: Occasion,
): Promise<Stored | undefined> {
  await loadFileList();
  if (hasSignedOut(author)) return undefined;
  const mark = [words, ...[...signatures.values()].map(({ tableID }) => tableID)].join(' ');
  const name = file.safeFileName(params.desc);
  const earlier = filesOf({ rp: params.rp, table: 'Reports' }).filter(({ fidesc }) => fidesc === name);
  const same = clearedSignature ? undefined : findSameDocument(earlier, mark);
  if (same || (isOnlyViewed && signatures.size)) return same;
  const pictureIn = (box = '') => {
    const row = signatures.get(box);
    return row ? html`<img src=${file.getUrl(row) || ''} alt="">` : '';
  };
  for (const box of body.querySelectorAll<HTMLElement>('.reportCanvas')) render(pictureIn(box.dataset.id), box);
  const [row] =
    (await exportToPdf({
      ...params,
      author,
      content: body,
      mark,
      existingID: findReplacedDocument(earlier, clearedSignature ? `${mark} ${clearedSignature}` : mark)?.tableID,
      template: reportExporttoPDFTemplate(signatureLines(settings, ({ id }) => pictureIn(id))),
      headerID: 'TavuReportHeader',
      footerID: 'TavuReportFooter',
      headerfooter: settings.headerfooter || 'Both',
      printSignaturesOnEveryPage: settings.printsignaturesoneverypage === 'Yes',
    })) ?? [];
  return row;
}

/** Shared by all reports: the row to replace is known only once the PDF before is stored. */
const inTurn = createQueue();

/**
 * Files the paper as a PDF, with the signatures that were given for it; one that is only looked at is not filed anew once it
 * is signed. Answers nothing after a failure. Its user's session doesn't end before.
 */
export function storeAsPdf(
  wanted: ReportDocument | Promise<ReportDocument>,
  occasion: Occasion = {},
): Promise<Stored | undefined> {
  const author = currentAuthor();
  // Read at once: by its turn, the next opening may have cleared them.
  const ready = (async () => {
    const paper = await wanted;
    return [paper, await readSignatures(paper)] as const;
  })();
  ready.catch(() => undefined);
  const stored = inTurn(async () => print(...(await ready), author, occasion)).catch((error) => void file.err(error));
  if (!occasion.isOnlyViewed) sync.holdFiles(stored);
  return stored;
}
