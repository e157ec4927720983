import { database } from '#database/database';
import { latestJobNumber } from '#database/reading/jobNumbers';
import { file } from '#records/files/file';
import { isFineArtType } from '#records/jobs/fineArt';
import { removal } from '#records/jobs/removal';
import { bb } from '#session/bb';
import { isSettingOn } from '#session/codes';
import { current } from '#session/current';
import { sections } from '../sections/sections';
import { parseListArrangements } from './arrangement';
import { chosenSections } from './chosenSections';
import { readParagraphs } from './paragraphs';
import type { Report, ReportSection } from './section';
import type { ReportSettings } from './settings';
import { reportStyle } from './style';

export async function createReport(
  settings: ReportSettings,
  options: Pick<Report, 'isDiary' | 'onChange' | 'email'>,
): Promise<Report> {
  const { diary: currentEntry } = current;
  const isWarehouseCall = bb.get('isWarehouseCall') === true;
  // A new job may have got another number from the server since the report was chosen.
  const jobNumber = latestJobNumber(settings.rp?.trim() ?? '');
  const [job] = await removal.getByRp(jobNumber);
  const isCheckedByContainer =
    isSettingOn('InventoryCheckOffByContainer') && !!job?.rtype && !!(await isFineArtType(job.rtype));
  const { ddid: entryId, rpidnumber: jobNumberOfEntry } = currentEntry;
  const isEntryOfReport = !!entryId && (jobNumberOfEntry ? jobNumberOfEntry === jobNumber : !job);
  return {
    ...options,
    settings,
    rp: jobNumber,
    job,
    diary: isEntryOfReport ? currentEntry : undefined,
    isWarehouseCall,
    listArrangements: parseListArrangements(settings, isCheckedByContainer),
  };
}

async function readLogo({ job }: Report): Promise<string> {
  const { cbranch: userBranch } = current.user;
  if (!userBranch) return '';
  const [logo] = await file.get({ filenamelike: `Logo${job?.rbrch || userBranch}` });
  return (logo && !logo.fidata.includes('Cannot Load File') && file.getUrl(logo)) || '';
}

/**
 * If a section can't be read, the report is shown without this section. `isComplete` is then false, so that no PDF is
 * made of the report.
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
  const chosenEntries = Object.entries<ReportSection>(sections).filter(([name]) => sectionNames.includes(name));
  const [loadedSections, logo, paragraphs] = await Promise.all([
    Promise.all(chosenEntries.map(([, section]) => loadSection(section))),
    readLogo(report).catch(file.err),
    readParagraphs(report.settings.rpname).catch(handleError),
  ]);
  const visibleSections = loadedSections.filter(({ data }) => data !== undefined);
  return {
    report,
    visibleSections,
    reviews: visibleSections.flatMap(({ section, data }) => section.reviews?.(data) ?? []),
    hasJobSection: sectionNames.includes('job'),
    logo: logo || '',
    paragraphs: paragraphs ?? new Map<string, string>(),
    style: reportStyle(report.settings),
    isComplete,
  };
}

export type LoadedReport = Awaited<ReturnType<typeof loadReport>>;
