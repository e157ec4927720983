/* What a field may demand of its value. */

export type Bound = string | number;
export type Choice = string | readonly string[];

type ValidationResult = boolean | { result: boolean; msg?: string };

export interface Rules {
  req: boolean;
  eq: Bound;
  neq: Bound;
  /** Starts with, ends with, contains; and their opposites. */
  sw: string;
  nsw: string;
  ew: string;
  new: string;
  co: string;
  nco: string;
  /** A number compares as a number, a text as a text. `gtp` lets an empty field pass. */
  gt: Bound;
  gtp: Bound;
  gte: Bound;
  lt: Bound;
  /** Compares the whole numbers. */
  lte: Bound;
  /** A list, or a text with commas. */
  in: Choice;
  nin: Choice;
}

export interface Validation<R = Record<string, unknown>> extends Partial<Rules> {
  /** Decides alone. */
  func?(row: Partial<R>): ValidationResult | Promise<ValidationResult>;
  forceSkip?: boolean;
  /** No other line of the job has this item number; or this barcode. */
  rcno?: boolean;
  stopDuplicates?: boolean;
}
