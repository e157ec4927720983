/*
 * Maps the name of a jobs list entry to the function that answers it from the desk and the
 * question. A name that is not in the map gives undefined, and the value type makes whoever looks
 * it up deal with that.
 */
import type { Answer } from './answer';
import { changePassword, codeSync, getCode, userSync } from './codes';
import { getFile, getImages, report } from './files';
import { diaryEntry, jobSync, knownJob, messages } from './jobs';
import * as objects from './objects';

/**
 * With no rows and no text, the entry counts as neither news nor a failure.
 */
const accept: Answer = () => ({});

/** Every kind of entry that a jobs list may hold. */
export const answers: Record<string, Answer | undefined> = {
  '': knownJob,
  AddArtwork: objects.addArtwork,
  AddComponent: objects.addComponent,
  AddContainer: accept,
  AllSync: accept,
  BackgroundSync: messages,
  Barcode: objects.barcode,
  ChangePassword: changePassword,
  ChatSync: messages,
  CodeSync: codeSync,
  Connect: accept,
  CreateCopies: objects.createCopies,
  Diary: diaryEntry,
  FileSync: accept,
  FinaliseSync: accept,
  GetCode: getCode,
  GetFile: getFile,
  GetImages: getImages,
  GetRates: accept,
  JobSync: jobSync,
  Report: report,
  SaveObject: objects.saveObject,
  SetCasing: objects.setCasing,
  SetLocations: objects.setLocations,
  SetPallet: objects.setPallet,
  UnPack: objects.unpack,
  UserSync: userSync,
};
