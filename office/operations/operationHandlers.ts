import { changePassword, codeSync, getCode, userSync } from './codes';
import { generateReport, getFile, getImages } from './files';
import { getDiaryEntry, getJobUpdates, getMessages, jobSync } from './jobs';
import * as objects from './objects';
import type { OperationHandler } from './operationHandler';

/** For operations that need no more than the reply to the rows in the request. */
const accept: OperationHandler = () => ({});

/** By the operation's type. A request for a job's updates has none. */
export const operationHandlers: Record<string, OperationHandler | undefined> = {
  '': getJobUpdates,
  AddArtwork: objects.addArtwork,
  AddComponent: objects.addComponent,
  AddContainer: accept,
  AllSync: accept,
  BackgroundSync: getMessages,
  Barcode: objects.findByBarcode,
  ChangePassword: changePassword,
  ChatSync: getMessages,
  CodeSync: codeSync,
  Connect: accept,
  CreateCopies: objects.createCopies,
  Diary: getDiaryEntry,
  FileSync: accept,
  FinaliseSync: accept,
  GetCode: getCode,
  GetFile: getFile,
  GetImages: getImages,
  GetRates: accept,
  JobSync: jobSync,
  Report: generateReport,
  SaveObject: objects.saveObject,
  SetCasing: objects.setCasing,
  SetLocations: objects.setLocations,
  SetPallet: objects.setPallet,
  UnPack: objects.unpack,
  UserSync: userSync,
};
