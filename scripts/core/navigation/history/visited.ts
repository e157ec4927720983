import { bb } from '#session/bb';
import { current } from '#session/current';
import { isWorkflowWanted } from '../workflow/workflowBar';

/** The notes that say where in the day's work a page stands. */
export const contextNotes = ['parentmenu', 'parentmenucode', 'submenu', 'WorkflowType', 'MenuMode'] as const;

/** What a page was about when it was left. */
export interface Context {
  job: string;
  /** Row id of the diary entry; 0 without one. */
  entry: number;
  notes: readonly string[];
  isStep: boolean;
}

export interface Step {
  address: string;
  context?: Context;
}

/** Where the user has been, oldest first; the last one is the page on screen. */
let steps: readonly Step[] = [];

export const visited = {
  steps: (): readonly Step[] => steps,
  all: (): readonly string[] => steps.map(({ address }) => address),
  /** The address of the page on screen; the empty text before there is one. */
  current: (): string => steps.at(-1)?.address ?? '',

  /** A page that opens again under its own address is no new step: one press of the back button leaves it. */
  add(address: string): void {
    if (address !== visited.current()) steps = [...steps, { address }];
  },

  /** What the page on screen was opened for is done: it goes on under an address without it. */
  settle(address: string): void {
    steps = steps.map((step, place) => (place === steps.length - 1 ? { ...step, address } : step));
  },

  /** For the moment in which the page on screen is left. */
  noteContext(): void {
    const last = steps.at(-1);
    if (!last) return;
    const notes = contextNotes.map((key) => bb.get(key));
    last.context = { job: current.removal.rnumber, entry: current.diary.tableID, notes, isStep: isWorkflowWanted() };
  },

  cut(length: number): void {
    steps = steps.slice(0, length);
  },
};

/** The point in the day's work to which a detour can lead back. */
export const restorePoint = {
  /** While on, each page that opens becomes the point to restore. */
  recording: false,
  length: undefined as number | undefined,
  address: '',
};

export function clearHistory(): void {
  visited.cut(0);
  restorePoint.length = undefined;
}

export function enableRecord(on: boolean): void {
  if (restorePoint.recording) restorePoint.length = visited.all().length;
  restorePoint.recording = on;
}
