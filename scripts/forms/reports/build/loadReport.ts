import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { file } from '#records/files/file';
import { isFineArtType } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { sections } from '../sections/sections';
import { arrangementOf } from './arrangement';
import { chosenSections } from './chosenSections';
import { readParagraphs } from './paragraphs';
import type { Report, Section } from './section';
import type { ReportSettings } from './settings';
import { reportStyle } from './style';

export async function createReport(
  settings: ReportSettings,
  given: Pick<Report, 'isDiary' | 'onChange' | 'email'>,
): Promise<Report> {
  const { diary } = current;
  const isWarehouseCall = bb.get('isWarehouseCall') === true;
  const rp = latestJobNumber(settings.rp?.trim() ?? '');
  const [job] = await removal.getByRp(rp);
  const byContainer = isSettingOn('InventoryCheckOffByContainer') && !!job?.rtype && !!(await isFineArtType(job.rtype));
  const isOwnEntry = !!diary.ddid && (diary.rpidnumber ? diary.rpidnumber === rp : !job);
  return {
    ...given,
    settings,
    rp,
    job,
    diary: isOwnEntry ? diary : undefined,
    isWarehouseCall,
    arrangement: arrangementOf(settings, byContainer),
  };
}

async function readLogo({ job }: Report): Promise<string> {
  const { cbranch } = current.user;
  if (!cbranch) return '';
  const [logo] = await file.get({ filenamelike: `Logo${job?.rbrch || cbranch}` });
  return (logo && !logo.fidata.includes('Cannot Load File') && file.getUrl(logo)) || '';
}

/** Reads all that a report shows. A section that can't be read leaves the others standing. */
export async function loadReport(report: Report) {
  const chosen: string[] = chosenSections(report.settings);
  let isComplete = true;
  const failed = (error: unknown) => {
    isComplete = false;
    database.err('Report')(error);
    return undefined;
  };
  const load = async (section: Section) => ({ section, data: await section.load(report).catch(failed) });
  const [loaded, logo, paragraphs] = await Promise.all([
    Promise.all(
      Object.entries<Section>(sections).flatMap(([name, section]) => (chosen.includes(name) ? load(section) : [])),
    ),
    readLogo(report).catch(file.err),
    readParagraphs(report.settings.rpname).catch(failed),
  ]);
  const shown = loaded.filter(({ data }) => data !== undefined);
  return {
    report,
    shown,
    reviews: shown.flatMap(({ section, data }) => section.reviews?.(data) ?? []),
    hasJobBlock: chosen.includes('job'),
    logo: logo || '',
    paragraphs: paragraphs ?? new Map<string, string>(),
    style: reportStyle(report.settings),
    isComplete,
  };
}

export type LoadedReport = Awaited<ReturnType<typeof loadReport>>;
