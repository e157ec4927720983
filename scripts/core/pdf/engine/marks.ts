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
export interface Rule extends Placed {
  kind: 'rule';
  colour: Colour;
  line: string;
  outline?: { thickness: number; radius: number };
}

export interface Lettering {
  size: number;
  bold: boolean;
  italic: boolean;
  colour: Colour;
  spacing: number;
  underline: boolean;
  strike: boolean;
}

/** Letters of one kind on one line. */
export interface Run extends Placed {
  kind: 'text';
  text: string;
  lettering: Lettering;
}

export interface Picture extends Placed {
  kind: 'picture';
  /** A JPEG or PNG as a data URL. */
  url: string;
  opacity: number;
}

export type Mark = Fill | Rule | Run | Picture;

export interface Span {
  top: number;
  bottom: number;
}

/** A table's head, and where its table ends. */
export interface Head extends Span {
  until: number;
}

/** All that decides where a page ends. */
export interface Flow {
  height: number;
  /** Lines and pictures. */
  atoms: Span[];
  /** Rows, and whatever else stays whole as long as a page can hold it. */
  blocks: Span[];
  heads: Head[];
  /** Where the style asks for a new page. */
  breaks: number[];
}

export interface Layout extends Flow {
  width: number;
  /** In the order in which they are painted. */
  marks: Mark[];
}

/** A stretch of a layout on the paper: its top left corner in points, and the points of one pixel. */
export interface Strip extends Span {
  marks: Mark[];
  x: number;
  y: number;
  scale: number;
}

export const bottomOf = ({ y, height }: Rect): number => y + height;
export const rightOf = ({ x, width }: Rect): number => x + width;
