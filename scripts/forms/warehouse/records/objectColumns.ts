/** The columns of `Remcost` in which an item of a job stores the properties of a work of art. */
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

/** The columns for the properties of a work of art. An item of a job has other columns than a row of the warehouse. */
export type ObjectColumns = typeof objectLineColumns;

/**
 * The columns of `Code` in which the warehouse stores the properties of a work of art. `Length`, `Width` and `Height`
 * are also the labels of their fields in a form.
 */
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

/** For each column of the warehouse, the column in which an item of a job holds the same value. */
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
