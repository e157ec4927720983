/*
 * Most tables have the same name on this device and on the server. The items of the inventory have three names:
 * `Remcost` in the database, together with all other lines of a job, `Inventory` in the data map, and `Reminvent` in
 * requests and replies.
 */

/** What the change log and the synchronisation need to know about a table. */
export interface SyncParams {
  /** The column with the server's key (primary key), or several columns with commas between them. */
  pk: string;
  /** The column with the client ID, by which new rows are recognised before they have a key. */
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
  keyColumns: string;
  /** By default, this is `rpidnumber`. Is null if the rows don't belong to a job. */
  jobColumn?: string | null;
  clientIdColumn?: string;
  /** How the names of the columns begin, such as "dd" in "ddsyncstatus". */
  prefix: string;
  sendsOnlyChanges?: boolean;
}

function createSyncParams(table: SyncTable): SyncParams {
  const { keyColumns, jobColumn = 'rpidnumber', clientIdColumn, prefix, sendsOnlyChanges = false } = table;
  const status = `${prefix}syncstatus`;
  const date = `${prefix}syncdate`;
  const time = `${prefix}synctime`;
  const token = `${prefix}synctoken`;
  return {
    pk: keyColumns,
    ...(clientIdColumn && { clientIdColumn }),
    ...(jobColumn && { fk: jobColumn }),
    status,
    date,
    time,
    token,
    partial: sendsOnlyChanges,
    ignore: [...keyColumns.split(','), ...(jobColumn ? [jobColumn] : []), 'tableID', status, date, time, token],
  };
}

const jobLines = { prefix: 'rc', clientIdColumn: 'rcunique' };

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
  // `rcinvent` is a part of the key, because an item of the inventory ("Y") and another line may have the same `riid`.
  // But this device sets `rcinvent`, so a row in which the other key columns are empty is new.
  Remcost: createSyncParams({ keyColumns: 'rcid,riid,rcinvent', ...jobLines }), // items, crew, vehicles, materials
  Reminvent: createSyncParams({ keyColumns: 'riid,rcid,rcinvent', ...jobLines }),
  Removal: createSyncParams({ keyColumns: 'rnumber', jobColumn: null, prefix: 'r', sendsOnlyChanges: true }), // jobs
  Waybill: createSyncParams({ keyColumns: 'waybillid', prefix: 'w' }),
  Claimentity: createSyncParams({ keyColumns: 'clcompositeid', prefix: 'cl', sendsOnlyChanges: true }), // check results
};

export const canSync = (table: string): boolean => Object.hasOwn(syncTables, table);

/** The server has these parts of a job in tables of their own. Here, they are columns of the job (`Removal`). */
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

const isServerInventory = (name: string): boolean => name === 'Inventory' || name === 'Reminvent';

/**
 * Whether this is the local name of a synchronised table. Any other name has to be translated first. "Report" also
 * counts, although there is no such table.
 */
export const hasTable = (name: string): boolean => name === 'Report' || (canSync(name) && !isServerInventory(name));

/** Events have the number of their job as `pk`, so their real key is given here. */
export const keyColumns = (table: string): string[] =>
  table === 'Event' ? ['eid'] : (syncTables[table]?.pk.split(',') ?? []);
