import { getParameter, getSetting, isParameterOn } from '#session/codes';

export const isHiddenInSummary = (key: string): boolean => getSetting('SummaryHideList').value.split(',').includes(key);

/** Some offices enter the floor in the field for the map. */
export const mapOrFloorLabel = (): string => (isParameterOn('MaptoFloor') ? 'Floor' : 'Map');

/** In some offices this is a setting, in others a parameter. */
export const hasDiaryAddressFields = (): boolean =>
  /^y/i.test(getParameter('UseNewDiaryAddress') || getSetting('UseNewDiaryAddress').value);

export const shouldShowContact = (): boolean => /^y/i.test(getParameter('ShowContactInRemovals'));
