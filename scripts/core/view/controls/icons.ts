import * as drawn from 'ionicons/icons';
import { html } from 'lit';

/** The names that the office's data and our screens use, and the drawing behind each. */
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

export type IconName = keyof typeof drawings;

export const iconNames = Object.keys(drawings) as IconName[];

/** An icon by name. Names come from the office too: one that we don't have, or none, shows as "play". */
export const icon = (name?: string, classes = '') =>
  html`<i class="icon icon-${name && Object.hasOwn(drawings, name) ? name : 'play'} ${classes}" aria-hidden="true"></i>`;

/** The drawings leave their lines to the page's style sheet, which does not reach into a picture. */
const lines =
  '<style>.ionicon{stroke:black}.ionicon-fill-none{fill:none}.ionicon-stroke-width{stroke-width:32px}</style>';

/** The side of a drawing, and its way to the next one: what lies closer shows at the edges. */
const [SIDE, STEP] = [512, 576];

/**
 * The rules behind the icons' classes: each shows its part of one sheet, in the colour of the text beside it. A picture
 * for each icon would be a document for each, and these hold up whatever shows them first.
 */
export function iconStyles(): string {
  const all = Object.entries(drawings);
  const height = all.length * STEP;
  const placed = all.map(([, drawing], place) =>
    drawing.slice(drawing.indexOf('<')).replace('<svg', `<svg y='${place * STEP}' width='${SIDE}' height='${SIDE}'`),
  );
  const sheet = `<svg xmlns='http://www.w3.org/2000/svg' viewBox='0 0 ${SIDE} ${height}'>${lines}${placed.join('')}</svg>`;
  const places = all.map(([name], place) => `.icon-${name}{--icon:${(place * STEP * 100) / (height - SIDE)}%}`);
  return `.icon{mask:url("data:image/svg+xml;utf8,${sheet}") 0 var(--icon) / 100% ${(height * 100) / SIDE}%}${places.join('')}`;
}
