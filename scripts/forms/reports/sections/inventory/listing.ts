import type { Pieces } from '#core/app/fineArt';
import type { Group } from '../common';
import type { SummaryGroup } from './counts';
import type { ExtraField, ListedLine } from './listedLine';

/** The goods of a job, ready for paper. */
export interface Listing extends Pieces {
  groups: Group<ListedLine>[];
  isActual: boolean;
  isFineArt: boolean;
  /** What stands under each description. */
  extras: ExtraField[];
  /** The numbers of the checks whose marks stand in the place of the usual columns. */
  checks?: number[];
  /** The marks given at the report's diary entry, by the office's id of the line. */
  claimed: Map<string, string[]>;
  summary?: SummaryGroup[];
}
