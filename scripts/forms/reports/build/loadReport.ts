import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { file } from '#records/files/file';
import { isFineArtType } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { sections } from '../sections/sections';
import { parseListOrders } from './arrangement';
import { chosenSections } from './chosenSections';
import { readParagraphs } from './paragraphs';
import type { Report, ReportSection } from './section';
import type { ReportSettings } from './settings';
import { reportStyle } from './style';

/**
 * Returns what a report is about: its job, the diary entry at which the crew works, and how its lists are sorted. Call
 * this before anything is read for the report, because the user may soon select another job.
 */
export async function createReport(
  settings: ReportSettings,
  options: Pick<Report, 'isDiary' | 'onChange' | 'email'>,
): Promise<Report> {
  const { diary: currentEntry } = current;
  const isWarehouseCall = bb.get('isWarehouseCall') === true;
  const jobNumber = latestJobNumber(settings.rp?.trim() ?? '');
  const [job] = await removal.getByRp(jobNumber);
  const isCheckedByContainer =
    isSettingOn('InventoryCheckOffByContainer') && !!job?.rtype && !!(await isFineArtType(job.rtype));
  // An entry without a job number belongs to a report without a job.
  const isEntryOfReport =
    !!currentEntry.ddid && (currentEntry.rpidnumber ? currentEntry.rpidnumber === jobNumber : !job);
  return {
    ...options,
    settings,
    rp: jobNumber,
    job,
    diary: isEntryOfReport ? currentEntry : undefined,
    isWarehouseCall,
    listOrders: parseListOrders(settings, isCheckedByContainer),
  };
}

/** Returns the address of the logo of the branch that has the job, or an empty text if the device has no such logo. */
async function readLogo({ job }: Report): Promise<string> {
  const { cbranch: userBranch } = current.user;
  if (!userBranch) return '';
  const [logo] = await file.get({ filenamelike: `Logo${job?.rbrch || userBranch}` });
  return (logo && !logo.fidata.includes('Cannot Load File') && file.getUrl(logo)) || '';
}

/**
 * Reads everything that a report shows. If a section can't be read, the report still shows the others, but `isComplete`
 * is false, so that no PDF is made of it.
 */
export async function loadReport(report: Report) {
  const sectionNames: string[] = chosenSections(report.settings);
  let isComplete = true;
  const handleError = (error: unknown) => {
    isComplete = false;
    database.err('Report')(error);
    return undefined;
  };
  const loadSection = async (section: ReportSection) => ({
    section,
    data: await section.load(report).catch(handleError),
  });
  const chosen = Object.entries<ReportSection>(sections).filter(([name]) => sectionNames.includes(name));
  const [loadedSections, logo, paragraphs] = await Promise.all([
    Promise.all(chosen.map(([, section]) => loadSection(section))),
    readLogo(report).catch(file.err),
    readParagraphs(report.settings.rpname).catch(handleError),
  ]);
  const visibleSections = loadedSections.filter(({ data }) => data !== undefined);
  return {
    report,
    /** The sections that have something to show. */
    visibleSections,
    reviews: visibleSections.flatMap(({ section, data }) => section.reviews?.(data) ?? []),
    hasJobBlock: sectionNames.includes('job'),
    logo: logo || '',
    paragraphs: paragraphs ?? new Map<string, string>(),
    style: reportStyle(report.settings),
    isComplete,
  };
}

export type LoadedReport = Awaited<ReturnType<typeof loadReport>>;
