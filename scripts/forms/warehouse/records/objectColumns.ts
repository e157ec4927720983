/**
 * A work of art or a container is a row of `Code` in the warehouse. An object on a job is also a line of this job
 * (`Remcost`), which has other columns for the same properties.
 */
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

export type ObjectColumns = typeof objectLineColumns;

/** `Length`, `Width` and `Height` are also the labels of their fields in a form. */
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
  // Only for forms and requests. A stored row has the number of its container in `cpackapply`.
  container: 'cpackshortcut',
  packType: 'cpacktype',
};

const { container: _, ...sharedColumns } = warehouseObjectColumns;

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
