import { getSetting } from '#session/codes';
import { plainDates } from '#values/time/dates';
import { readJobsToVerify } from '../merging/overwrittenChanges';
import { lastSyncToken, lastSyncTokenOf, readMessagesToken } from '../receiving/syncTokens';
import { settingsUserOf } from '../run/kinds';
import type { SyncRun } from '../run/run';
import type { PageOperation, RequestedOperation, SyncRequest } from '../wire/request';
import { createJobUpdateOperations } from './neededUpdates';

/** A time before all others. With this `LastSync`, the server returns everything, and not only the latest changes. */
const FROM_THE_BEGINNING = '1';

const isoDateIn = (days: number): string => plainDates.toIso(plainDates.daysFromNow(days));

/** The jobs from yesterday until some days from now should always be on the device. */
export function getUpcomingDays(): [firstDay: string, lastDay: string] {
  const comingDays = Number.parseInt(getSetting('SyncDateRange').value, 10);
  return [isoDateIn(-1), isoDateIn(Number.isNaN(comingDays) ? 3 : comingDays)];
}

/** Returns "NEW JOBS", "EXISTING JOBS", "BOTH" or "DISABLED". An empty text counts as "NEW JOBS". */
export const getRequestedJobsSetting = (): string => getSetting('BackgroundSyncJobsCheck').value.toUpperCase();

export const createUpcomingDaysFields = (): RequestedOperation => {
  const [DateFrom, DateTo] = getUpcomingDays();
  return { DateFrom, DateTo };
};

/** An empty request is for the jobs of the next days. */
function createJobFields(request: SyncRequest): RequestedOperation {
  const { rpidnumber: jobNumber, number: typedNumber, start, end, diary } = request;
  if (jobNumber) return { Rpid: jobNumber, LastSync: FROM_THE_BEGINNING };
  if (typedNumber) return { JobNumber: typedNumber, LastSync: FROM_THE_BEGINNING };
  if (start) return { DateFrom: start, DateTo: end || start, ...(diary && { Diary: diary }) };
  return Object.keys(request).length ? {} : createUpcomingDaysFields();
}

type CreateFields = (request: SyncRequest) => RequestedOperation;

const createFieldsIfGiven =
  (property: keyof SyncRequest, createFields: CreateFields): CreateFields =>
  (request) =>
    request[property] ? { ...createFields(request), LastSync: FROM_THE_BEGINNING } : {};

const createObjectFields = (createFields: CreateFields = () => ({})): CreateFields =>
  createFieldsIfGiven('objects', (request) => ({ Objects: request.objects, ...createFields(request) }));

const createObjectAndJobFields = createObjectFields(({ rpidnumber }) => ({ rpidnumber }));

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
 * The server defines the names of the operations and fields. `pageOperations` explains the operations. "SetLocation"
 * isn't included, because it only uploads changes that were made here.
 */
const fieldsByOperation: Record<Exclude<PageOperation, 'SetLocation'> | 'JobSync', CreateFields> = {
  JobSync: createJobFields,
  Barcode: createBarcodeFields,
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
 * The updates of jobs with recently uploaded changes show whether a colleague, who has uploaded at the same moment, has
 * overwritten the changes.
 */
const createRegularOperations = async (run: SyncRun): Promise<RequestedOperation[]> => [
  { Type: 'ChatSync', LastSync: await readMessagesToken(run) },
  ...(await createJobUpdateOperations(run, await readJobsToVerify(run.db))),
];

async function createBackgroundOperations(run: SyncRun): Promise<RequestedOperation[]> {
  const isFirstRun = !lastSyncToken();
  if (isFirstRun) return [{ Type: 'BackgroundSync', LastSync: '' }];
  const regularOperations = await createRegularOperations(run);
  const areNewJobsRequested = !['DISABLED', 'EXISTING JOBS'].includes(getRequestedJobsSetting());
  return areNewJobsRequested
    ? [...regularOperations, { Type: 'JobSync', ...createUpcomingDaysFields() }]
    : regularOperations;
}

const getReferenceDataToken = (username: string): string =>
  [lastSyncTokenOf(username), lastSyncToken()].sort()[0] ?? '';

export async function createOperationsOfRun(run: SyncRun): Promise<RequestedOperation[]> {
  const { kind, request, username } = run;
  const { updatesOf: jobsToUpdate, resetDefaults } = request;
  if (jobsToUpdate) return createJobUpdateOperations(run, [jobsToUpdate].flat());
  const createFields = fieldsByOperation[kind as keyof typeof fieldsByOperation] as CreateFields | undefined;
  if (createFields) return [{ Type: kind, ...createFields(request) }];
  if (kind === 'BackgroundSync') return createBackgroundOperations(run);
  // With -1 or an empty text as `LastSync`, the server returns everything.
  const isSettingsDownload = settingsUserOf(kind) !== '';
  if (isSettingsDownload) return [{ LastSync: -1, ...(resetDefaults && { ResetDefaults: 'Y' }), Type: 'UserSync' }];
  // If the user has moved warehouse objects, the server may have changed the reference data of their locations.
  if (kind === 'SetLocation') return [{ Type: 'CodeSync', LastSync: getReferenceDataToken(username) }];
  if (kind === 'CodeSync_ALL') return [{ Type: 'CodeSync', LastSync: '', CodeAll: 'true' }];
  if (kind === 'ChatSync_ALL') return [{ Type: 'ChatSync', LastSync: '' }];
  if (kind === 'ChatSync') return createRegularOperations(run);
  return [{ Type: kind, LastSync: lastSyncToken() }]; // "FileSync" or "AllSync"
}
