export const objectLineColumns = {
  reference: 'rcbarcode',
  title: 'rcdesc',
  maker: 'rcitemmake',
  medium: 'rcitemfinish',
  clientRef: 'rcclientref',
  comments: 'rcitemcomment',
  condition: 'rccondition',
  Length: 'rcdepth',
  Width: 'rcwidth',
  Height: 'rcheight',
  lbs: 'rclbs',
  kgs: 'rckgs',
  container: 'rcpackshortcut',
  packType: 'rcpacktype',
};

/** The names under which one of the two forms of an object holds its facts. */
export type ObjectColumns = typeof objectLineColumns;

export const objectCodeColumns: ObjectColumns = {
  reference: 'cnumber',
  title: 'cdesc',
  maker: 'cpacktypelist',
  medium: 'cspecial',
  clientRef: 'ciso',
  comments: 'ccomments',
  condition: 'ccondition',
  Length: 'cdepth',
  Width: 'cwidth',
  Height: 'cheight',
  lbs: 'clbs',
  kgs: 'ckgs',
  container: 'cpackshortcut',
  packType: 'cpacktype',
};

const { container: _, ...facts } = objectCodeColumns;

/** Where a job's line holds what the warehouse says of its object. */
export const lineColumnByCodeColumn = new Map<string, string>([
  ...Object.entries(facts).map(([fact, column]) => [column, objectLineColumns[fact as keyof typeof facts]] as const),
  ['cpackapply', 'rcpackshortcut'],
  ['clocation', 'rclocation'],
  ['clocdate', 'rclocdate'],
  ['clocdateISO', 'rclocdateISO'],
  ['cloctime', 'rcloctime'],
]);
