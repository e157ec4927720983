import { sections } from '../sections/sections';
import type { ReportSettings } from './settings';

type Chosen = 'job' | keyof typeof sections;

const docket: Chosen[] = ['job', 'inventory', 'materials', 'special', 'diary', 'charges'];
const summary: Chosen[] = [...docket, 'photos', 'review'];
const listing: Chosen[] = ['job', 'inventory'];

const builtIn = new Map<string | undefined, Chosen[]>([
  ['ClientSignoff', summary],
  ['Docket', docket],
  ['DocketNew', docket],
  ['DeliveryReceipt', listing],
  ['InsuranceListing', listing],
  ['InventoryListing', listing],
  ['InventoryListingActual', listing],
  ['InventoryListingCheckOff', [...listing, 'checksummary']],
  ['JobSummary', [...summary, 'checksummary']],
  ['Quotation', ['job', 'diary', 'charges']],
  ['Receipt', ['job', 'receipt']],
  ['StorageContract', ['job', 'charges']],
  ['SurveySummary', summary],
]);

const all = ['job', ...Object.keys(sections)] as Chosen[];

/** A report of the office's own has the sections whose names occur anywhere in its parameters. */
export function chosenSections({ rpname, sections: text = '' }: ReportSettings): Chosen[] {
  const named = builtIn.get(rpname) ?? all.filter((name) => text.toLowerCase().includes(name));
  return named.length ? named : ['job'];
}
