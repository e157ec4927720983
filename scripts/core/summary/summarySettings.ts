import { getParameter, getSetting, isParameterOn } from '#session/codes';

/** Whether the office leaves this section or field out. The setting lists them separated by commas, without blanks. */
export const isHiddenInSummary = (key: string): boolean => getSetting('SummaryHideList').value.split(',').includes(key);

export const mapLabel = (): string => (isParameterOn('MaptoFloor') ? 'Floor' : 'Map');

/** Whether diary entries have addresses of their own. Some offices have this as a setting, others as a parameter. */
export const isEntryAddressEnabled = (): boolean =>
  /^y/i.test(getParameter('UseNewDiaryAddress') || getSetting('UseNewDiaryAddress').value);

export const shouldShowContact = (): boolean => /^y/i.test(getParameter('ShowContactInRemovals'));
