export type ComparedValue = string | number;
export type AllowedValues = string | readonly string[];

type ValidationResult = boolean | { result: boolean; msg?: string };

/** The office uses the same names in its own layouts. */
export interface ValidationRules {
  /** Required. */
  req: boolean;
  /** Equal, and not equal. */
  eq: ComparedValue;
  neq: ComparedValue;
  /** Starts with, and doesn't start with. */
  sw: string;
  nsw: string;
  /** Ends with, and doesn't end with. */
  ew: string;
  new: string;
  /** Contains, and doesn't contain. */
  co: string;
  nco: string;
  /** Greater than. The limit should be a number: as a text, "10" is less than "9". `gtp` also allows an empty field. */
  gt: ComparedValue;
  gtp: ComparedValue;
  /** Greater than or equal. */
  gte: ComparedValue;
  /** Less than. */
  lt: ComparedValue;
  /** Less than or equal. Decimals are ignored. */
  lte: ComparedValue;
  /** One of several values, and none of them. They are a list, or one text with commas. */
  in: AllowedValues;
  nin: AllowedValues;
}

export interface Validation<R = Record<string, unknown>> extends Partial<ValidationRules> {
  /** Checks the field instead of all other rules. */
  func?(row: Partial<R>): ValidationResult | Promise<ValidationResult>;
  /** Turns all rules off except `func`. */
  forceSkip?: boolean;
  /** No other line of the job may have this item number. */
  rcno?: boolean;
  /** No other line of the job may have this barcode. */
  stopDuplicates?: boolean;
}
