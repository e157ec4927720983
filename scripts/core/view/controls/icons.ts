/*
 * Turns drawings from ionicons into inline SVG that a page asks for by a short name. The table
 * maps each name to a drawing, shapeOf cuts the outer svg tag off, and icon looks the result up in
 * a map. The cutting is done once, when the module loads. Some names share a drawing, such as edit
 * and compose, and either can get another one without affecting the other.
 */
import * as drawn from 'ionicons/icons';
import { html, unsafeStatic } from 'lit/static-html.js';

/** The menu entries from the server use these names as well. */
const drawings = {
  about: drawn.informationCircleOutline,
  back: drawn.chevronBackOutline,
  barcode: drawn.barcodeOutline,
  bookmarks: drawn.bookmarksOutline,
  calculator: drawn.calculatorOutline,
  camera: drawn.cameraOutline,
  car: drawn.carOutline,
  chat: drawn.chatbubbleOutline,
  check: drawn.checkmarkOutline,
  checklist: drawn.clipboardOutline,
  client: drawn.personOutline,
  close: drawn.closeOutline,
  colour: drawn.colorPaletteOutline,
  compose: drawn.createOutline,
  condition: drawn.bandageOutline,
  copy: drawn.copyOutline,
  crop: drawn.cropOutline,
  diary: drawn.calendarOutline,
  down: drawn.chevronDownOutline,
  drafts: drawn.fileTrayFullOutline,
  edit: drawn.createOutline,
  email: drawn.mailOutline,
  extraAirplane: drawn.airplaneOutline,
  extraChecked: drawn.checkboxOutline,
  extraCoins: drawn.walletOutline,
  extraDollar: drawn.cashOutline,
  extraExcel: drawn.gridOutline,
  extraLocation: drawn.locationOutline,
  extraPdf: drawn.documentOutline,
  extraTruck: drawn.busOutline,
  extraUnchecked: drawn.squareOutline,
  extraWord: drawn.documentTextOutline,
  filter: drawn.funnelOutline,
  finished: drawn.checkmarkCircleOutline,
  furniture: drawn.bedOutline,
  globe: drawn.globeOutline,
  gridLarge: drawn.gridOutline,
  help: drawn.helpCircleOutline,
  highway: drawn.navigateOutline,
  home: drawn.homeOutline,
  imageView: drawn.imagesOutline,
  info: drawn.informationCircleOutline,
  items: drawn.listOutline,
  lightning: drawn.flashOutline,
  locked: drawn.lockClosedOutline,
  logout: drawn.logOutOutline,
  lookup: drawn.chevronForwardOutline,
  menu: drawn.menuOutline,
  messages: drawn.chatbubblesOutline,
  messy: drawn.sparklesOutline,
  minus: drawn.removeOutline,
  more: drawn.ellipsisHorizontalOutline,
  next: drawn.chevronForwardOutline,
  notes: drawn.documentTextOutline,
  notify: drawn.mailUnreadOutline,
  numeric: drawn.keypadOutline,
  open: drawn.ellipseOutline,
  organize: drawn.cubeOutline,
  packing: drawn.archiveOutline,
  people: drawn.peopleOutline,
  phone: drawn.callOutline,
  play: drawn.playCircleOutline,
  plus: drawn.addOutline,
  previous: drawn.chevronBackOutline,
  print: drawn.printOutline,
  problem: drawn.alertCircleOutline,
  received: drawn.downloadOutline,
  refresh: drawn.refreshOutline,
  reply: drawn.arrowUndoOutline,
  reports: drawn.documentTextOutline,
  review: drawn.checkboxOutline,
  save: drawn.saveOutline,
  search: drawn.searchOutline,
  sent: drawn.sendOutline,
  settings: drawn.settingsOutline,
  size: drawn.resizeOutline,
  sort: drawn.swapVerticalOutline,
  sortDown: drawn.arrowDownOutline,
  sortUp: drawn.arrowUpOutline,
  split: drawn.gitBranchOutline,
  started: drawn.timeOutline,
  status: drawn.pulseOutline,
  summary: drawn.statsChartOutline,
  sync: drawn.syncOutline,
  tasks: drawn.checkmarkDoneOutline,
  ticked: drawn.checkboxOutline,
  time: drawn.timeOutline,
  tools: drawn.constructOutline,
  trash: drawn.trashOutline,
  triple: drawn.reorderThreeOutline,
  truck: drawn.busOutline,
  unticked: drawn.squareOutline,
  void: drawn.banOutline,
  wifi: drawn.wifiOutline,
};

/**
 * For callers that want the compiler to check a name. The icon function takes any text, so a
 * misspelt name there compiles and shows the play drawing.
 */
export type IconName = keyof typeof drawings;

/**
 * In the order of the table. The cast is needed because Object.keys only promises plain strings.
 */
export const iconNames = Object.keys(drawings) as IconName[];

/** Returns the content of the `<svg>` element. Attributes replace the CSS classes, because a PDF has no style sheet. */
const shapeOf = (drawing: string): string =>
  drawing
    .slice(drawing.indexOf('>') + 1, drawing.lastIndexOf('<'))
    .replace(/class='([^']*)'/g, (_, classNames: string) =>
      classNames.replace('ionicon-fill-none', "fill='none'").replace('ionicon-stroke-width', "stroke-width='32'"),
    );

/**
 * Lit would show a plain string as text, so unsafeStatic makes each shape part of the template
 * itself. Nothing is escaped on the way: only drawings from the table belong here, not text from
 * the server. By now, class='ionicon-fill-none ionicon-stroke-width' has become fill='none'
 * stroke-width='32'.
 */
const shapes = new Map(Object.entries(drawings).map(([name, drawing]) => [name, unsafeStatic(shapeOf(drawing))]));

/**
 * The shapes are part of the page, because an icon that is cut from a sprite image can be off by a fraction of a pixel.
 */
export function icon(name?: string) {
  // Menu entries from the server may contain any name.
  const knownName = name && shapes.has(name) ? name : 'play';
  // Static values need the html function of lit/static-html.js, not the one of lit. The viewBox is
  // repeated here because shapeOf has cut off the tag that carried it, and the stroke width of 32
  // counts in its 512 units. Screen readers skip the drawing, so a button with nothing but an icon
  // needs a label of its own.
  return html`<svg class="icon icon-${knownName}" viewBox="0 0 512 512" aria-hidden="true">${shapes.get(knownName)}</svg>`;
}
