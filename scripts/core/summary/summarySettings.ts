import { getParameter, getSetting, isParameterOn } from '#session/codes';

/**
 * Whether the office has hidden this section or field in summaries. The setting lists them with commas between, and
 * without spaces.
 */
export const isHiddenInSummary = (key: string): boolean => getSetting('SummaryHideList').value.split(',').includes(key);

/** The label of a job's field for the map. Some offices use this field for the floor. */
export const mapOrFloorLabel = (): string => (isParameterOn('MaptoFloor') ? 'Floor' : 'Map');

/**
 * Whether diary entries have separate fields for their addresses. In some offices this is a setting, in others a
 * parameter.
 */
export const hasDiaryAddressFields = (): boolean =>
  /^y/i.test(getParameter('UseNewDiaryAddress') || getSetting('UseNewDiaryAddress').value);

export const shouldShowContact = (): boolean => /^y/i.test(getParameter('ShowContactInRemovals'));
