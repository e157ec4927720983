/** The columns in which a line of a job stores the properties of its object. */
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

/** The columns for the properties of an object. They differ between a line of a job and an object of the warehouse. */
export type ObjectColumns = typeof objectLineColumns;

/** The columns in which the warehouse stores the properties of an object. */
export const warehouseObjectColumns: ObjectColumns = {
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

const { container: _, ...sharedColumns } = warehouseObjectColumns;

/** The columns of the warehouse, each with the column of a job's line that holds the same value. */
export const lineColumnByWarehouseColumn = new Map<string, string>([
  ...Object.entries(sharedColumns).map(
    ([property, column]) => [column, objectLineColumns[property as keyof typeof sharedColumns]] as const,
  ),
  ['cpackapply', 'rcpackshortcut'],
  ['clocation', 'rclocation'],
  ['clocdate', 'rclocdate'],
  ['clocdateISO', 'rclocdateISO'],
  ['cloctime', 'rcloctime'],
]);
