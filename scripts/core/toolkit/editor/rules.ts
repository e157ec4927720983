/* What a field may demand of its value. */

export type ComparedValue = string | number;
export type AllowedValues = string | readonly string[];

type ValidationResult = boolean | { result: boolean; msg?: string };

export interface ValidationRules {
  req: boolean;
  eq: ComparedValue;
  neq: ComparedValue;
  /** Starts with, ends with, contains; and their opposites. */
  sw: string;
  nsw: string;
  ew: string;
  new: string;
  co: string;
  nco: string;
  /** A number compares as a number, a text as a text. `gtp` lets an empty field pass. */
  gt: ComparedValue;
  gtp: ComparedValue;
  gte: ComparedValue;
  lt: ComparedValue;
  /** Compares the whole numbers. */
  lte: ComparedValue;
  /** A list, or a text with commas. */
  in: AllowedValues;
  nin: AllowedValues;
}

export interface Validation<R = Record<string, unknown>> extends Partial<ValidationRules> {
  /** Decides alone. */
  func?(row: Partial<R>): ValidationResult | Promise<ValidationResult>;
  forceSkip?: boolean;
  /** No other line of the job has this item number; or this barcode. */
  rcno?: boolean;
  stopDuplicates?: boolean;
}
