import { getSetting } from '#session/codes';
import { plainDates } from '#values/time/dates';
import { readJobsToVerify } from '../merging/overwrittenChanges';
import { lastSyncToken, lastSyncTokenOf, readMessagesToken } from '../receiving/syncTokens';
import { settingsUserOf } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { PageOperation, RequestedOperation, SyncRequest } from '../wire/request';
import { createJobUpdateOperations } from './neededUpdates';

/**
 * A time before all others. If `LastSync` has this value, the server returns everything, and not only the latest
 * changes.
 */
const FROM_THE_BEGINNING = '1';

const isoDateIn = (days: number): string => plainDates.toIso(plainDates.daysFromNow(days));

/**
 * Returns the first and the last day whose jobs should always be on the device: from yesterday until 3 days from now.
 * The office can set another number of days.
 */
export function getUpcomingDays(): [firstDay: string, lastDay: string] {
  const comingDays = Number.parseInt(getSetting('SyncDateRange').value, 10);
  return [isoDateIn(-1), isoDateIn(Number.isNaN(comingDays) ? 3 : comingDays)];
}

/** Returns the office's setting for the jobs that a background run requests, such as "EXISTING JOBS" or "BOTH". */
export const getRequestedJobsSetting = (): string => getSetting('BackgroundSyncJobsCheck').value.toUpperCase();

/** Returns the fields that request the jobs from yesterday until some days from now. */
export const createUpcomingDaysFields = (): RequestedOperation => {
  const [DateFrom, DateTo] = getUpcomingDays();
  return { DateFrom, DateTo };
};

/**
 * Returns the fields of a request for jobs: for a single job, or for the jobs of some days. An empty request is for the
 * jobs of the next days.
 */
function createJobFields(request: SyncRequest): RequestedOperation {
  const { rpidnumber: jobNumber, number: typedNumber, start, end, diary } = request;
  if (jobNumber) return { Rpid: jobNumber, LastSync: FROM_THE_BEGINNING };
  if (typedNumber) return { JobNumber: typedNumber, LastSync: FROM_THE_BEGINNING };
  if (start) return { DateFrom: start, DateTo: end || start, ...(diary && { Diary: diary }) };
  return Object.keys(request).length ? {} : createUpcomingDaysFields();
}

/** Returns what the server needs to know for an operation, under the names that the server expects. */
type CreateFields = (request: SyncRequest) => RequestedOperation;

/** Returns a function that only creates the fields if the request has a value for `property`, such as a file name. */
const createFieldsIfGiven =
  (property: keyof SyncRequest, createFields: CreateFields): CreateFields =>
  (request) =>
    request[property] ? { ...createFields(request), LastSync: FROM_THE_BEGINNING } : {};

/**
 * Returns a function that creates the fields of an operation with warehouse objects, such as works of art: the objects
 * themselves, and the fields that `createFields` adds.
 */
const createObjectFields = (createFields: CreateFields = () => ({})): CreateFields =>
  createFieldsIfGiven('objects', (request) => ({ Objects: request.objects, ...createFields(request) }));

/**
 * Creates the fields of an operation with warehouse objects that belong to a job: the objects and the number of the
 * job.
 */
const createObjectAndJobFields = createObjectFields(({ rpidnumber }) => ({ rpidnumber }));

/**
 * Returns the fields of a request that asks what a scanned barcode belongs to. With `selfonly`, the server returns an
 * object without its contents.
 */
const createBarcodeFields: CreateFields = ({ barcode, barcodetype, selfonly, showallobjs }) =>
  barcode
    ? {
        Barcode: barcode,
        LastSync: FROM_THE_BEGINNING,
        ...(barcodetype && { BarcodeType: barcodetype }),
        ...(selfonly && { SelfOnly: selfonly }),
        ...(showallobjs && { ShowAllObjs: showallobjs }),
      }
    : {};

/**
 * For each operation that a page can request from the server, the function that creates its fields. The names of the
 * operations and fields are defined by the server, such as "SetCasing" for packing objects into a crate. "SetLocations"
 * lets the server move objects. "SetLocation" isn't included, because it only uploads changes that were made here.
 */
const fieldsByOperation: Record<Exclude<PageOperation, 'SetLocation'> | 'JobSync', CreateFields> = {
  JobSync: createJobFields,
  Barcode: createBarcodeFields,
  // Pack warehouse objects into a container, or take them out.
  SetCasing: createObjectAndJobFields,
  UnPack: createObjectFields(({ rpidnumber, objecttable }) => ({ rpidnumber, ObjectTable: objecttable })),
  SaveObject: createObjectAndJobFields,
  AddArtwork: createObjectAndJobFields,
  AddComponent: createObjectAndJobFields,
  AddContainer: createObjectAndJobFields,
  CreateCopies: createObjectAndJobFields,
  GetRates: createObjectAndJobFields,
  GetImages: createObjectFields(),
  SetLocations: createObjectFields(({ location, objecttable, objecttype }) => ({
    Location: location,
    ObjectTable: objecttable,
    ObjectType: objecttype,
  })),
  SetPallet: createObjectFields(({ pallet, objecttable, objecttype }) => ({
    Pallet: pallet,
    ObjectTable: objecttable,
    ObjectType: objecttype,
  })),
  // Download reference data of one type, such as vehicles.
  GetCode: createFieldsIfGiven('codetype', ({ codetype, codecode, codefilter, pageIndex }) => ({
    CodeType: codetype,
    Code: codecode,
    Filter: codefilter,
    PageIndex: pageIndex,
  })),
  GetFile: createFieldsIfGiven('file', ({ file }) => ({ Params: file })),
  ChangePassword: createFieldsIfGiven('oldPassword', ({ oldPassword, newPassword }) => ({
    OldPassword: oldPassword,
    NewPassword: newPassword,
  })),
  Connect: () => ({}),
  FinaliseSync: () => ({}),
};

/**
 * Lists what the regular sync run asks the server for: new messages, and the updates of jobs with recently uploaded
 * changes. These updates show whether a colleague, who has uploaded at the same moment, has overwritten the changes.
 */
const createRegularOperations = async (run: SyncRun): Promise<RequestedOperation[]> => [
  { Type: 'ChatSync', LastSync: await readMessagesToken(run) },
  ...(await createJobUpdateOperations(run, await readJobsToVerify(run.db))),
];

/**
 * Lists what a "BackgroundSync" asks the server for. This run usually starts when the user opens the app. It requests
 * the same as the regular run. It also requests the jobs of the next days, unless the office has turned this off. A
 * device that has never synchronised requests everything.
 */
async function createBackgroundOperations(run: SyncRun): Promise<RequestedOperation[]> {
  const isFirstRun = !lastSyncToken();
  if (isFirstRun) return [{ Type: 'BackgroundSync', LastSync: '' }];
  const regularOperations = await createRegularOperations(run);
  const areNewJobsRequested = !['DISABLED', 'EXISTING JOBS'].includes(getRequestedJobsSetting());
  return areNewJobsRequested
    ? [...regularOperations, { Type: 'JobSync', ...createUpcomingDaysFields() }]
    : regularOperations;
}

/**
 * Returns the sync token for reference data, which is the time since which its changes are requested: the last sync run
 * of this user or of the device, whichever is earlier.
 */
const getReferenceDataToken = (username: string): string =>
  [lastSyncTokenOf(username), lastSyncToken()].sort()[0] ?? '';

/**
 * Lists what a sync run asks the server for. This depends on the kind of the run, such as "ChatSync" for the regular
 * run, or the name of an operation that a page has requested.
 */
export async function createOperationsOfRun(run: SyncRun): Promise<RequestedOperation[]> {
  const { kind, request, username } = run;
  const { updatesOf: jobsToUpdate, resetDefaults } = request;
  if (jobsToUpdate) return createJobUpdateOperations(run, [jobsToUpdate].flat());
  const createFields = fieldsByOperation[kind as keyof typeof fieldsByOperation] as CreateFields | undefined;
  if (createFields) return [{ Type: kind, ...createFields(request) }];
  if (kind === 'BackgroundSync') return createBackgroundOperations(run);
  // With -1 or an empty text as `LastSync`, the server returns everything, and not only what has changed.
  const isSettingsDownload = settingsUserOf(kind) !== '';
  if (isSettingsDownload) return [{ LastSync: -1, ...(resetDefaults && { ResetDefaults: 'Y' }), Type: 'UserSync' }];
  // If the user has moved warehouse objects, the server may have changed the reference data of their locations.
  if (kind === 'SetLocation') return [{ Type: 'CodeSync', LastSync: getReferenceDataToken(username) }];
  if (kind === 'CodeSync_ALL') return [{ Type: 'CodeSync', LastSync: '', CodeAll: 'true' }];
  if (kind === 'ChatSync_ALL') return [{ Type: 'ChatSync', LastSync: '' }];
  if (kind === 'ChatSync') return createRegularOperations(run);
  return [{ Type: kind, LastSync: lastSyncToken() }];
}
