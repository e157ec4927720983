import { signal } from '@preact/signals-core';
import type { DataSource } from '../lists/dataSource';

export interface ActionSheetParams {
  /** The answers, separated by commas; "Yes,No,NA" when there are none. */
  defaultAnswers?: string;
  /** The description of the code that brings answers of its own in `cprogram`; looked for in `codeList`. */
  code?: string;
  codeList?: DataSource<{ cdesc: string; cprogram: string }>;
  /** Receives the answer as it was given, not translated. */
  call?(answer: string): unknown;
  /** Adds a last answer "Cancel". */
  addCancel?: boolean;
}

interface Sheet {
  answers: string[];
  call?(answer: string): unknown;
}

const sheet = signal<Sheet | undefined>(undefined);

function answersOf({ defaultAnswers, code, codeList, addCancel }: ActionSheetParams): string[] {
  const own = code && codeList?.rows.find((row) => row.cdesc === code)?.cprogram;
  const answers = (own || defaultAnswers || 'Yes,No,NA').split(',');
  return addCancel ? [...answers, 'Cancel'] : answers;
}

/** The short list of answers that slides up from the bottom; part of `lists`. */
export const actionSheet = {
  setActionSheet(params: ActionSheetParams): void {
    sheet.value = { answers: answersOf(params), call: params.call };
  },

  /** Answers the open sheet; the back button answers "Cancel". */
  actionCall(answer: string): void {
    const call = sheet.value?.call;
    sheet.value = undefined;
    call?.(answer);
  },

  /** Read inside an `effect`, it follows. */
  isActionSheetOpen: (): boolean => sheet.value !== undefined,
};

export const sheetAnswers = (): string[] => sheet.value?.answers ?? [];
