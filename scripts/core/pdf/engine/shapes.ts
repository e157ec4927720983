/** What reading, cutting and writing hand to each other: plain data, measured in CSS pixels. */

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

export type Colour = readonly [red: number, green: number, blue: number, alpha: number];

interface Placed extends Rect {
  /** Only this much of it shows. */
  clip?: Rect;
}

export interface Fill extends Placed {
  kind: 'fill';
  colour: Colour;
  radius?: number;
}

/** One side of a border, or with a thickness all four. */
export interface BorderLine extends Placed {
  kind: 'rule';
  colour: Colour;
  line: string;
  outline?: { thickness: number; radius: number };
}

export interface TextFormat {
  size: number;
  bold: boolean;
  italic: boolean;
  colour: Colour;
  spacing: number;
  underline: boolean;
  strike: boolean;
}

/** Letters of one kind on one line. */
export interface TextRun extends Placed {
  kind: 'text';
  text: string;
  format: TextFormat;
}

export interface Picture extends Placed {
  kind: 'picture';
  /** A JPEG or PNG as a data URL. */
  url: string;
  opacity: number;
}

export type Shape = Fill | BorderLine | TextRun | Picture;

export interface Span {
  top: number;
  bottom: number;
}

/** A table's head, and where its table ends. */
export interface TableHead extends Span {
  until: number;
}

/** All that decides where a page ends. */
export interface PageFlow {
  height: number;
  /** Lines and pictures. */
  unbreakableSpans: Span[];
  /** Rows, and whatever else stays whole as long as a page can hold it. */
  blocks: Span[];
  tableHeads: TableHead[];
  /** Where the style asks for a new page. */
  forcedBreaks: number[];
}

export interface Layout extends PageFlow {
  width: number;
  /** In the order in which they are painted. */
  shapes: Shape[];
}

/** A stretch of a layout on the paper: its top left corner in points, and the points of one pixel. */
export interface Strip extends Span {
  shapes: Shape[];
  x: number;
  y: number;
  scale: number;
}

export const bottomOf = ({ y, height }: Rect): number => y + height;
export const rightOf = ({ x, width }: Rect): number => x + width;
