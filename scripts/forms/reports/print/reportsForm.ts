/*
 * Lists the reports under three tabs and starts the one that is chosen. A row of a code goes
 * through `openReport`, which looks the code up again, gets the parameters and hands them to the
 * preview page or to `runServerReport`. Saved PDFs skip this path and are opened or emailed by
 * their file row. `show` must run before a report opens, because the default parameters depend on
 * the `isWarehouseCall` that it stores.
 */
import { mail } from '#core/mail/mail';
import { media } from '#core/media/media';
import { filesOf } from '#core/media/stored/fileList';
import { setOwnerOfNewFiles } from '#core/media/stored/fileSaver';
import { keepCustomerLock } from '#core/navigation/history/clientLock';
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { ReferenceData } from '#database/rows';
import { code } from '#records/codes/code';
import { type FileSummary, file } from '#records/files/file';
import { bb } from '#session/bb';
import { getBuffer } from '#session/codes';
import { createState, current } from '#session/current';
import { createReportEmail } from '../preview/emailReport';
import { openParameterForm } from './paramForm';
import { defaultParameters, parseParamLines, type ReportParameters, serializeParameters } from './paramLines';
import { runServerReport } from './serverReport';

/** Reports that the app creates, reports that the server creates, and finished reports. */
const tabNames = ['Local', 'Server', 'Saved'] as const;
/**
 * Lives outside a visit, so that the user finds the same tab again after returning from a preview.
 */
const state = createState({ tab: 'Local' as (typeof tabNames)[number] });

const localReports = new DataSource<ReferenceData>({ sort: [{ by: 'cdesc' }] });
const serverReports = new DataSource<ReferenceData>({ sort: [{ by: 'cdesc' }] });
const savedReports = new DataSource<FileSummary>();

const tabs: Command[] = tabNames.map((text) => ({
  text,
  pressed: () => state.tab === text,
  run: () => Object.assign(state, { tab: text }),
}));

function openPreview(reportName: string, title: string, parameters: ReportParameters): Promise<unknown> {
  const rpparams = serializeParameters(parameters);
  // The parameters are spread first, so a parameter with a key such as `rpname` can't replace the
  // report's own values. They are stored twice: singly, and as one text, where `{ group: 'Room',
  // rp: '12' }` becomes "group,Room;rp,12;".
  bb.set('ReportSettings', { ...parameters, rptitle: title, rpname: reportName, rpparams, sections: rpparams });
  return navigate.toPage(keepCustomerLock(bb.get('isDiary') === true ? 'report.html?diary=true' : 'report.html'));
}

/**
 * `codeType` is "dkReport" if the app creates the report, and "Report" if the server does. With `useDefaults`, the user
 * isn't asked for parameters, because a menu has opened the report directly.
 */
async function openReport(reportCode: string, codeType = '', useDefaults = false): Promise<unknown> {
  // `||` also covers a row or a menu that passes an empty type, which then counts as a report of
  // the app.
  const { value: title, record: reportRow } = getBuffer(codeType || 'dkReport', reportCode);
  if (!title) {
    await message.alert('This report is inactive', { title: 'Cannot Generate Report' });
    return navigate.toPage('menu.html?menu=Jobs');
  }
  const lines = parseParamLines(reportRow);
  const needsNoInput = useDefaults || !lines.length;
  const parameters = needsNoInput ? defaultParameters(lines) : await openParameterForm(title, lines);
  // Only a form that was closed without running gives `undefined`. A report without parameters has
  // an empty object here, which is truthy and goes on.
  if (!parameters) return undefined;
  // A report with the parameter "{cnumber}" is about an object of the warehouse, and only the server can create it.
  const isServerReport = codeType === 'Report' || lines.some(({ defaultValue }) => defaultValue === '{cnumber}');
  const runReport = isServerReport ? runServerReport : openPreview;
  return runReport(reportRow.ccode, title, parameters);
}

const readActiveCodes = async (codeType: string) =>
  (await code.getByType(codeType)).filter(({ cvalue }) => cvalue === 'Active');

async function readLocalReports(isForObject: boolean): Promise<ReferenceData[]> {
  const reports = await readActiveCodes('dkReport');
  // `cjobtypes` holds the parameter lines, so this finds a line whose label ends in "Object" and
  // whose type is "text", such as "object;Object;text;;{cnumber}".
  return isForObject ? reports.filter(({ cjobtypes }) => /Object;text;/i.test(cjobtypes)) : reports;
}

export const reportsForm = {
  state,
  tabs,
  local: localReports,
  reports: serverReports,
  saved: savedReports,
  // `useDefaults` stays false here, so a report chosen from a list asks for its parameters if it
  // has some.
  reportRun: ({ ccode, ctype }: ReferenceData) => openReport(ccode, ctype),

  runSavedReport: async ({ tableID }: FileSummary) =>
    media.loadLastMedia(await spinner.showDuring(() => file.getByTid(tableID))),

  // The subject and the empty recipient follow the spread, so they win over the values from
  // `createReportEmail`.
  emailSavedReport: async (pdf: FileSummary) =>
    mail.init({ ...createReportEmail(pdf, pdf.rpidnumber), subject: 'Emailing Report', to: '' }).then(mail.showError),

  async show(event: PageEvent) {
    const { params, visit, isReturn } = event;
    setOwnerOfNewFiles(event);
    // Set on each visit, also to false. A value left from a visit by the warehouse would blank the
    // job number in the defaults.
    bb.set('isWarehouseCall', params.caller === 'Warehouse');
    if (!isReturn) state.tab = 'Local';
    const isWithCustomer = params.lock === 'true';
    const fileOwner = { type: 'Report', rp: isWithCustomer ? current.removal.rnumber : undefined };
    // Update the list when a file is stored, because the PDF of a preview may be finished after the user has returned.
    visit.addEffect(() => savedReports.set(filesOf(fileOwner).toReversed()));
    await visit.throwIfEnded(
      Promise.all([
        localReports.load(readLocalReports(params.isObject === 'true')),
        serverReports.load(readActiveCodes('Report')),
      ]),
    );
    const { report, reporttype } = params;
    // On a return, the report must not open again, or the user could never get back from the
    // preview to this list. `show` doesn't wait for the report, which may stay open in a form for
    // long.
    if (report && !isReturn) void attempt(report, () => openReport(report, reporttype, true));
  },

  hide() {
    for (const source of [localReports, serverReports, savedReports]) source.clear();
  },
};
