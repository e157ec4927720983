/** What the change log and the sync need to know of a table. */
export interface SyncParams {
  /** The office's key: one column, or several with commas between. */
  pk: string;
  /** A mark that the device gives each new row: by it the row is known before it has a key. */
  clientIdColumn?: string;
  /** The column with the job number; tables that belong to no job have none. */
  fk?: string;
  status: string;
  date: string;
  time: string;
  token: string;
  /** An update sends the changed columns only, and those of `ignore`. */
  partial: boolean;
  /** Columns that never count as changed and always travel. */
  ignore: readonly string[];
}

const entry = (pk: string, fk: string | undefined, prefix: string, partial = false, unique?: string): SyncParams => {
  const [status, date, time, token] = ['status', 'date', 'time', 'token'].map((end) => `${prefix}sync${end}`) as [
    string,
    string,
    string,
    string,
  ];
  const ignore = [...pk.split(','), ...(fk ? [fk] : []), 'tableID', status, date, time, token];
  return {
    pk,
    ...(unique && { clientIdColumn: unique }),
    ...(fk && { fk }),
    status,
    date,
    time,
    token,
    partial,
    ignore,
  };
};

/** Every table whose changes are logged, and the office's two names for inventory lines. */
export const syncTables: Readonly<Record<string, SyncParams>> = {
  Chat: entry('mid', undefined, 'ch', false, 'guid'),
  Code: entry('rowid', undefined, 'c'),
  Costs: entry('costid', 'rpidnumber', 'costs'),
  Costsh: entry('chid', 'rpidnumber', 'ch'),
  Custcon: entry('ccid', 'rpidnumber', 'cc', true),
  Custinvd: entry('cidid,ciinv', 'rpidnumber', 'cid'),
  Custinvh: entry('ciinv', 'rpidnumber', 'cih'),
  Diary: entry('ddid', 'rpidnumber', 'dd', true),
  Event: entry('enumber', 'enumber', 'e'),
  File: entry('fiid', 'rpidnumber', 'fi'),
  Inventory: entry('inid', 'rpidnumber', 'rc', false, 'rcunique'),
  Language: entry('rowid', undefined, 'l'),
  Rating: entry('raid', 'rpidnumber', 'ra', true),
  Remcost: entry('rcid,riid,rcinvent', 'rpidnumber', 'rc', false, 'rcunique'),
  Reminvent: entry('riid,rcid,rcinvent', 'rpidnumber', 'rc', false, 'rcunique'),
  Removal: entry('rnumber', undefined, 'r', true),
  Waybill: entry('waybillid', 'rpidnumber', 'w'),
  Claimentity: entry('clcompositeid', 'rpidnumber', 'cl', true),
};

export const canSync = (table: string): boolean => Object.hasOwn(syncTables, table);

const jobGroups = [
  'OriginName',
  'OriginAddress',
  'OriginAddressCountryCode',
  'DestinationName',
  'DestinationAddress',
  'DestinationAddressCountryCode',
  'BillingName',
  'BillingAddress',
  'Insurance',
];

const names = new Map([
  ...jobGroups.map((group): [string, string] => [group, 'Removal']),
  ['Inventory', 'Remcost'],
  ['Reminvent', 'Inventory'],
  ['Code', 'CodesTable'],
  ['CodesTable', 'Code'],
  ['Language', 'Languages'],
  ['Languages', 'Language'],
  ['Chat', 'Chats'],
  ['Chats', 'Chat'],
  ['Claimentity', 'Claimentities'],
  ['Claimentities', 'Claimentity'],
]);

/**
 * One step between the office's name of a table and the device's; a name without a partner stays.
 * `Reminvent` takes two steps to its table: `Inventory`, then `Remcost`.
 */
export const translateTableName = (name: string): string => names.get(name) ?? name;

/** The office's names for inventory lines, which are rows of `Remcost`. */
const isInventory = (name: string): boolean => name === 'Inventory' || name === 'Reminvent';

/** Whether a map table of this name is a table of its own; any other name is translated first. */
export const hasTable = (name: string): boolean => name === 'Report' || (canSync(name) && !isInventory(name));

/** The columns by which the office knows a row. The events of a job share its number. */
export const keyColumns = (table: string): string[] =>
  table === 'Event' ? ['eid'] : (syncTables[table]?.pk.split(',') ?? []);
