/** What the change log and the synchronisation need to know about a table. */
export interface SyncParams {
  /** The column with the office's key (primary key), or several columns with commas between them. */
  pk: string;
  /**
   * The column with the client ID. This device gives it to new rows, so that they are recognised before they have a
   * key.
   */
  clientIdColumn?: string;
  /** The column with the number of the job (foreign key). Is missing if the rows don't belong to a job. */
  fk?: string;
  /** The column with "A" for an added, "M" for a modified and "D" for a deleted row. */
  status: string;
  /** The columns that say when the office has last sent the row. */
  date: string;
  time: string;
  token: string;
  /** Only the changed columns of a row are sent, and those in `ignore`. In other tables, the whole row is sent. */
  partial: boolean;
  /** Columns such as keys, which are always sent and never count as changed. */
  ignore: readonly string[];
}

/**
 * Creates the parameters of a table. `prefix` is how the names of its columns begin, such as "dd" in "ddsyncstatus".
 */
const createSyncParams = (
  pk: string,
  fk: string | undefined,
  prefix: string,
  partial = false,
  clientIdColumn?: string,
): SyncParams => {
  const status = `${prefix}syncstatus`;
  const date = `${prefix}syncdate`;
  const time = `${prefix}synctime`;
  const token = `${prefix}synctoken`;
  const ignore = [...pk.split(','), ...(fk ? [fk] : []), 'tableID', status, date, time, token];
  return {
    pk,
    ...(clientIdColumn && { clientIdColumn }),
    ...(fk && { fk }),
    status,
    date,
    time,
    token,
    partial,
    ignore,
  };
};

/**
 * All tables whose changes are sent to the office. `Inventory` and `Reminvent` are the office's names for items of the
 * inventory, which are in `Remcost` here.
 */
export const syncTables: Readonly<Record<string, SyncParams>> = {
  Chat: createSyncParams('mid', undefined, 'ch', false, 'guid'),
  Code: createSyncParams('rowid', undefined, 'c'),
  Costs: createSyncParams('costid', 'rpidnumber', 'costs'),
  Costsh: createSyncParams('chid', 'rpidnumber', 'ch'),
  Custcon: createSyncParams('ccid', 'rpidnumber', 'cc', true),
  Custinvd: createSyncParams('cidid,ciinv', 'rpidnumber', 'cid'),
  Custinvh: createSyncParams('ciinv', 'rpidnumber', 'cih'),
  Diary: createSyncParams('ddid', 'rpidnumber', 'dd', true),
  Event: createSyncParams('enumber', 'enumber', 'e'),
  File: createSyncParams('fiid', 'rpidnumber', 'fi'),
  Inventory: createSyncParams('inid', 'rpidnumber', 'rc', false, 'rcunique'),
  Language: createSyncParams('rowid', undefined, 'l'),
  Rating: createSyncParams('raid', 'rpidnumber', 'ra', true),
  Remcost: createSyncParams('rcid,riid,rcinvent', 'rpidnumber', 'rc', false, 'rcunique'),
  Reminvent: createSyncParams('riid,rcid,rcinvent', 'rpidnumber', 'rc', false, 'rcunique'),
  Removal: createSyncParams('rnumber', undefined, 'r', true),
  Waybill: createSyncParams('waybillid', 'rpidnumber', 'w'),
  Claimentity: createSyncParams('clcompositeid', 'rpidnumber', 'cl', true),
};

export const canSync = (table: string): boolean => Object.hasOwn(syncTables, table);

/** The office has these parts of a job in tables of their own. */
const jobParts = [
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

const tableNames = new Map([
  ...jobParts.map((part): [string, string] => [part, 'Removal']),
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
 * Translates the office's name of a table into the local one, or the other way round. A name that is the same for both
 * isn't changed. `Reminvent` has to be translated twice: first to `Inventory`, then to `Remcost`.
 */
export const translateTableName = (name: string): string => tableNames.get(name) ?? name;

/** Whether a table only exists at the office, because its rows are in `Remcost` here. */
const isOfficeInventory = (name: string): boolean => name === 'Inventory' || name === 'Reminvent';

/** Whether the local database has a table with this name. Any other name has to be translated first. */
export const hasTable = (name: string): boolean => name === 'Report' || (canSync(name) && !isOfficeInventory(name));

/**
 * Returns the columns of the office's key. Events have the number of their job as `pk`, so their real key is given
 * here.
 */
export const keyColumns = (table: string): string[] =>
  table === 'Event' ? ['eid'] : (syncTables[table]?.pk.split(',') ?? []);
