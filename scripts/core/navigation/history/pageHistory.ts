import { bb } from '#session/bb';
import { current } from '#session/current';
import { isWorkflowWanted } from '../workflow/workflowBar';

/** The notes that say where in the day's work a page stands. */
const contextNotes = ['parentmenu', 'parentmenucode', 'submenu', 'WorkflowType', 'MenuMode'] as const;

/** Those that say what a page is about, where its address doesn't: the next page of its kind is about something else. */
const subjectNotes = [
  'ReportSettings',
  'isWarehouseCall',
  'object',
  'cnumber',
  'rcbarcode',
  'fileList',
  'custcon_tableid',
  'newsID',
  'helpID',
  'mapAddress',
  'mapGeolocation',
  'mapMulti',
] as const;

/** What a page was about when it was left. */
interface Context {
  job: string;
  /** Row id of the diary entry; 0 without one. */
  entry: number;
  restoreNotes(): void;
  isStep: boolean;
}

export interface VisitedPage {
  address: string;
  restoreSubject(): void;
  context?: Context;
}

/** Where the user has been, oldest first; the last one is the page on screen. */
let steps: readonly VisitedPage[] = [];

export const pageHistory = {
  pages: (): readonly VisitedPage[] => steps,
  all: (): readonly string[] => steps.map(({ address }) => address),
  /** The address of the page on screen; the empty text before there is one. */
  current: (): string => steps.at(-1)?.address ?? '',

  /** A page that opens again under its own address is no new step: one press of the back button leaves it. */
  add(address: string): void {
    const earlier = address === pageHistory.current() ? steps.slice(0, -1) : steps;
    steps = [...earlier, { address, restoreSubject: bb.copy(subjectNotes) }];
  },

  /** What the page on screen was opened for is done: it goes on under an address without it. */
  replaceAddress(address: string): void {
    steps = steps.map((step, place) => (place === steps.length - 1 ? { ...step, address } : step));
  },

  /** For the moment in which the page on screen is left. */
  saveContext(): void {
    const last = steps.at(-1);
    if (!last) return;
    const restoreNotes = bb.copy(contextNotes);
    const [job, entry] = [current.removal.rnumber, current.diary.tableID];
    last.context = { job, entry, restoreNotes, isStep: isWorkflowWanted() };
  },

  truncate(length: number): void {
    steps = steps.slice(0, length);
  },
};

/** The point in the day's work to which a detour can lead back. */
export const restorePoint = {
  /** While on, each page that opens becomes the point to restore. */
  isRecording: false,
  length: undefined as number | undefined,
  address: '',
};

export function clearHistory(): void {
  pageHistory.truncate(0);
  restorePoint.length = undefined;
}

export function enableRecord(on: boolean): void {
  if (restorePoint.isRecording) restorePoint.length = pageHistory.all().length;
  restorePoint.isRecording = on;
}
