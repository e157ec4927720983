import { mail } from '#core/mail/mail';
import { media } from '#core/media/media';
import { filesOf } from '#core/media/stored/fileList';
import { applyDiaryMode } from '#core/media/stored/fileSaver';
import { addCurrentLock } from '#core/navigation/history/clientLock';
import { navigate } from '#core/navigation/navigate';
import type { Command } from '#core/view/controls/commands';
import { attempt } from '#core/view/dialogs/attempt';
import { message } from '#core/view/dialogs/message';
import { spinner } from '#core/view/dialogs/spinner';
import { DataSource } from '#core/view/lists/dataSource';
import type { PageEvent } from '#core/view/pages/page';
import type { Code } from '#database/rows';
import { code } from '#records/codes/code';
import { type FileSummary, file } from '#records/files/file';
import { bb } from '#session/bb';
import { getBuffer } from '#session/codes';
import { createState, current } from '#session/current';
import { createReportEmail } from '../preview/emailReport';
import { askParameters } from './paramForm';
import { defaultParameters, formatParameters, parseParamLines, type ReportParameters } from './paramLines';
import { runServerReport } from './serverReport';

const tabNames = ['Local', 'Server', 'Saved'] as const;
const state = createState({ tab: 'Local' as (typeof tabNames)[number] });

const local = new DataSource<Code>({ sort: [{ by: 'cdesc' }] });
const reports = new DataSource<Code>({ sort: [{ by: 'cdesc' }] });
const saved = new DataSource<FileSummary>();

const tabs: Command[] = tabNames.map((text) => ({
  text,
  pressed: () => state.tab === text,
  run: () => Object.assign(state, { tab: text }),
}));

function preview(rpname: string, rptitle: string, parameters: ReportParameters): Promise<unknown> {
  const rpparams = formatParameters(parameters);
  bb.set('ReportSettings', { ...parameters, rptitle, rpname, rpparams, sections: rpparams });
  return navigate.toPage(addCurrentLock(bb.get('isDiary') === true ? 'report.html?diary=true' : 'report.html'));
}

/** Unattended, a report runs with its defaults and asks nothing. */
async function reportRun(name: string, kind = '', isUnattended = false): Promise<unknown> {
  const { value: title, record } = getBuffer(kind || 'dkReport', name);
  if (!title) {
    await message.alert('This report is inactive', { title: 'Cannot Generate Report' });
    return navigate.toPage('menu.html?menu=Jobs');
  }
  const lines = parseParamLines(record);
  const parameters = isUnattended || !lines.length ? defaultParameters(lines) : await askParameters(title, lines);
  const isServer = kind === 'Report' || lines.some(({ defaultValue }) => defaultValue === '{cnumber}');
  return parameters && (isServer ? runServerReport : preview)(record.ccode, title, parameters);
}

const active = async (kind: string) => (await code.getByType(kind)).filter(({ cvalue }) => cvalue === 'Active');

async function localReports(forObject: boolean): Promise<Code[]> {
  const rows = await active('dkReport');
  return forObject ? rows.filter(({ cjobtypes }) => /Object;text;/i.test(cjobtypes)) : rows;
}

export const reportsForm = {
  state,
  tabs,
  local,
  reports,
  saved,
  reportRun: ({ ccode, ctype }: Code) => reportRun(ccode, ctype),

  runSavedReport: async ({ tableID }: FileSummary) =>
    media.loadLastMedia(await spinner.showDuring(() => file.getByTid(tableID))),

  emailSavedReport: async (row: FileSummary) =>
    mail.init({ ...createReportEmail(row, row.rpidnumber), subject: 'Emailing Report', to: '' }).then(mail.showError),

  async show(event: PageEvent) {
    const { params, visit, isReturn } = event;
    applyDiaryMode(event);
    bb.set('isWarehouseCall', params.caller === 'Warehouse');
    if (!isReturn) state.tab = 'Local';
    // A customer sees the reports of his own job. A preview's PDF may be stored after the user has come back here.
    const wanted = { type: 'Report', rp: params.lock === 'true' ? current.removal.rnumber : undefined };
    visit.addEffect(() => saved.set(filesOf(wanted).toReversed()));
    await visit.throwIfEnded(
      Promise.all([local.load(localReports(params.isObject === 'true')), reports.load(active('Report'))]),
    );
    const { report, reporttype } = params;
    if (report && !isReturn) void attempt(report, () => reportRun(report, reporttype, true));
  },

  hide() {
    for (const source of [local, reports, saved]) source.clear();
  },
};
