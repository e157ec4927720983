/** What the change log and the synchronisation need to know about a table. */
export interface SyncParams {
  /** The column with the server's key (primary key), or several columns with commas between them. */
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
  /** The columns that say when the server has last sent the row. */
  date: string;
  time: string;
  token: string;
  /** Only the changed columns of a row are sent, and those in `ignore`. In other tables, the whole row is sent. */
  partial: boolean;
  /** Columns such as keys, which are always sent and never count as changed. */
  ignore: readonly string[];
}

interface SyncTable {
  /** The columns of the server's key, with commas between them. */
  keyColumns: string;
  /** The column with the number of the job. By default, this is `rpidnumber`. Is null if there is no such column. */
  jobColumn?: string | null;
  clientIdColumn?: string;
  /** How the names of the columns begin, such as "dd" in "ddsyncstatus". */
  prefix: string;
  /** Whether only the changed columns of a row are sent, and not the whole row. */
  sendsOnlyChanges?: boolean;
}

/**
 * Completes the description of a table that is synchronised. Every table has the same four columns for the state of the
 * synchronisation, but their names begin with the prefix of the table, such as "ddsyncstatus" for the diary.
 */
function createSyncParams(table: SyncTable): SyncParams {
  const { keyColumns, jobColumn = 'rpidnumber', clientIdColumn, prefix, sendsOnlyChanges = false } = table;
  const status = `${prefix}syncstatus`;
  const date = `${prefix}syncdate`;
  const time = `${prefix}synctime`;
  const token = `${prefix}synctoken`;
  return {
    pk: keyColumns, // primary key
    ...(clientIdColumn && { clientIdColumn }),
    ...(jobColumn && { fk: jobColumn }), // foreign key
    status,
    date,
    time,
    token,
    partial: sendsOnlyChanges,
    // These columns are always sent and never count as changed.
    ignore: [...keyColumns.split(','), ...(jobColumn ? [jobColumn] : []), 'tableID', status, date, time, token],
  };
}

/** The columns of the inventory and of all other lines of a job. On this device, they are in one table. */
const jobLines = { prefix: 'rc', clientIdColumn: 'rcunique' };

/**
 * The tables that are synchronised with the server. `keyColumns` are the columns of the server's key, and `jobColumn`
 * has the number of the job, which is in `rpidnumber` by default. `Inventory` and `Reminvent` are the server's names
 * for the items of the inventory. On this device, these are in `Remcost`, together with all other lines of a job.
 */
export const syncTables: Readonly<Record<string, SyncParams>> = {
  Chat: createSyncParams({ keyColumns: 'mid', jobColumn: null, clientIdColumn: 'guid', prefix: 'ch' }), // messages
  Code: createSyncParams({ keyColumns: 'rowid', jobColumn: null, prefix: 'c' }), // reference data
  Costs: createSyncParams({ keyColumns: 'costid', prefix: 'costs' }), // lines of an offer to a customer
  Costsh: createSyncParams({ keyColumns: 'chid', prefix: 'ch' }), // offers to customers
  Custcon: createSyncParams({ keyColumns: 'ccid', prefix: 'cc', sendsOnlyChanges: true }), // contacts of a job
  Custinvd: createSyncParams({ keyColumns: 'cidid,ciinv', prefix: 'cid' }), // lines of an invoice
  Custinvh: createSyncParams({ keyColumns: 'ciinv', prefix: 'cih' }), // invoices
  Diary: createSyncParams({ keyColumns: 'ddid', prefix: 'dd', sendsOnlyChanges: true }),
  Event: createSyncParams({ keyColumns: 'enumber', jobColumn: 'enumber', prefix: 'e' }),
  File: createSyncParams({ keyColumns: 'fiid', prefix: 'fi' }), // photos, signatures and documents
  Inventory: createSyncParams({ keyColumns: 'inid', ...jobLines }),
  Language: createSyncParams({ keyColumns: 'rowid', jobColumn: null, prefix: 'l' }), // translations
  Rating: createSyncParams({ keyColumns: 'raid', prefix: 'ra', sendsOnlyChanges: true }), // answers of reviews
  Remcost: createSyncParams({ keyColumns: 'rcid,riid,rcinvent', ...jobLines }), // items, crew, vehicles, materials
  Reminvent: createSyncParams({ keyColumns: 'riid,rcid,rcinvent', ...jobLines }),
  Removal: createSyncParams({ keyColumns: 'rnumber', jobColumn: null, prefix: 'r', sendsOnlyChanges: true }), // jobs
  Waybill: createSyncParams({ keyColumns: 'waybillid', prefix: 'w' }),
  Claimentity: createSyncParams({ keyColumns: 'clcompositeid', prefix: 'cl', sendsOnlyChanges: true }), // check results
};

export const canSync = (table: string): boolean => Object.hasOwn(syncTables, table);

/**
 * The server has these parts of a job in tables of their own. On this device, they are columns of the job (`Removal`).
 */
const serverTablesOfJob = [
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

/**
 * Tables that have another name on the server than on this device. For each name, the value is the name on the other
 * side. The server has two tables for items, `Inventory` and `Reminvent`, which are both in `Remcost` here. `Reminvent`
 * becomes `Inventory` first, and then `Remcost`.
 */
const counterpartNames = new Map([
  ...serverTablesOfJob.map((part): [string, string] => [part, 'Removal']),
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
 * Translates the server's name of a table into the local one, or the other way round. A name that is the same for both
 * isn't changed. `Reminvent` has to be translated twice: first to `Inventory`, then to `Remcost`.
 */
export const translateTableName = (name: string): string => counterpartNames.get(name) ?? name;

/** Whether a table only exists on the server, because its rows are in `Remcost` here. */
const isServerInventory = (name: string): boolean => name === 'Inventory' || name === 'Reminvent';

/** Whether the local database has a table with this name. Any other name has to be translated first. */
export const hasTable = (name: string): boolean => name === 'Report' || (canSync(name) && !isServerInventory(name));

/**
 * Returns the columns of the server's key. Events have the number of their job as `pk`, so their real key is given
 * here.
 */
export const keyColumns = (table: string): string[] =>
  table === 'Event' ? ['eid'] : (syncTables[table]?.pk.split(',') ?? []);
