/*
 * The browser's layout is read into shapes, which are then cut into pages and written. All sizes are in CSS pixels,
 * except for those on the paper, which are in points (1/72 inch).
 */

export interface Rect {
  x: number;
  y: number;
  width: number;
  height: number;
}

/** Red, green and blue are from 0 to 255, alpha is from 0 (transparent) to 1. */
export type Colour = readonly [red: number, green: number, blue: number, alpha: number];

export const alphaOf = ([, , , alpha]: Colour): number => alpha;

interface ClippedRect extends Rect {
  /** The visible part, if it isn't all visible. */
  clip?: Rect;
}

export interface Fill extends ClippedRect {
  kind: 'fill';
  colour: Colour;
  radius?: number;
}

/** One side of a border. With a `roundedOutline`, it is the whole border of a box with rounded corners. */
export interface BorderLine extends ClippedRect {
  kind: 'rule';
  colour: Colour;
  /** As in CSS, such as "solid" or "dashed". */
  lineStyle: string;
  roundedOutline?: { thickness: number; radius: number };
}

export interface TextFormat {
  size: number;
  bold: boolean;
  italic: boolean;
  colour: Colour;
  /** The additional space between two letters. */
  spacing: number;
  underline: boolean;
  strike: boolean;
}

/** A text in one format on one line. */
export interface TextRun extends ClippedRect {
  kind: 'text';
  text: string;
  format: TextFormat;
}

export interface Picture extends ClippedRect {
  kind: 'picture';
  /** A JPEG or PNG as a data URL. */
  url: string;
  opacity: number;
}

export type Shape = Fill | BorderLine | TextRun | Picture;

/** The vertical space that something takes up. */
export interface Span {
  top: number;
  bottom: number;
}

/** If the table continues on the next pages, its head is repeated there. `tableEnd` is the bottom of the table. */
export interface TableHead extends Span {
  tableEnd: number;
}

/** What decides where a page ends. */
export interface PageFlow {
  height: number;
  /** Lines of text and pictures. */
  unbreakableSpans: Span[];
  /** Table rows, and other elements that shouldn't be split between two pages. */
  avoidBreakSpans: Span[];
  tableHeads: TableHead[];
  /** The positions at which the style sheets want a new page. */
  forcedBreaks: number[];
}

export interface Layout extends PageFlow {
  width: number;
  /** In the order in which they are drawn. */
  shapes: Shape[];
}

/**
 * A part of a page, such as the header. It shows the shapes between `top` and `bottom`. `x` and `y` are the position of
 * its upper left corner on the paper, in points. `scale` is the size of a CSS pixel in points.
 */
export interface Strip extends Span {
  shapes: Shape[];
  x: number;
  y: number;
  scale: number;
}

export const bottomOf = ({ y, height }: Rect): number => y + height;
export const rightOf = ({ x, width }: Rect): number => x + width;
