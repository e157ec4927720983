import { sections } from '../sections/sections';
import type { ReportSettings } from './settings';

type SectionName = 'job' | keyof typeof sections;

const docketSections: SectionName[] = ['job', 'inventory', 'materials', 'special', 'diary', 'charges'];
const summarySections: SectionName[] = [...docketSections, 'photos', 'review'];
const listingSections: SectionName[] = ['job', 'inventory'];

const builtInReports = new Map<string | undefined, SectionName[]>([
  ['ClientSignoff', summarySections],
  ['Docket', docketSections],
  ['DocketNew', docketSections],
  ['DeliveryReceipt', listingSections],
  ['InsuranceListing', listingSections],
  ['InventoryListing', listingSections],
  ['InventoryListingActual', listingSections],
  ['InventoryListingCheckOff', [...listingSections, 'checksummary']],
  ['JobSummary', [...summarySections, 'checksummary']],
  ['Quotation', ['job', 'diary', 'charges']],
  ['Receipt', ['job', 'receipt']],
  ['StorageContract', ['job', 'charges']],
  ['SurveySummary', summarySections],
]);

const allSectionNames = ['job', ...Object.keys(sections)] as SectionName[];

/**
 * A report that the office has added itself shows each section whose name occurs anywhere in the text of its
 * parameters, for example "sections,job timesheeting;".
 */
export function chosenSections({ rpname, sections: parameters = '' }: ReportSettings): SectionName[] {
  const names = builtInReports.get(rpname) ?? allSectionNames.filter((name) => parameters.toLowerCase().includes(name));
  return names.length ? names : ['job'];
}
