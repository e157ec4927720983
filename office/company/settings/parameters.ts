import { createCodes } from '../createRows';

const replaceableWords =
  'System Docket Removal Uplift Volume Storage Waybill MoveManager Insurance Corporate Inspection Referral';

/** Unlike settings, parameters are the same for all users. */
export const parameters = createCodes(
  'SysParam',
  ['ccode', 'cvalue', 'cdesc'],
  [
    ['CompCode', 'LANTERN', 'Company code'],
    ['Country', 'GB', 'Home country'],
    ['CF', 'Meters', 'Unit in which volumes are stored'],
    ['LinearMeasurement', 'cm', 'Unit in which lengths are stored'],
    ['MonthFirst', 'N', 'Dates begin with the month'],
    ['DisplayWeights', 'K', 'Weights in kilograms'],
    ['CalcWeightFromInventory', 'Y', 'A job weighs what its inventory weighs'],
    ['AutoCalcTare', 'N', 'Unit weights follow from the total'],
    ['MultiplePack', 'Y', 'An item can be packed in several materials'],
    ['AutoPacking', 'N', 'Materials follow from the packing'],
    ['EditAutoPacking', 'Y', 'Calculated materials can be changed'],
    ['ComboFilter', 'N', 'Filter pick lists by job'],
    ['VehiclesInInventory', 'N', 'Vehicles are items of the inventory'],
    ['UseFineArt', 'Y', 'Works of art have their own screens'],
    ['MaptoFloor', 'N', 'The map reference holds the floor'],
    ['ShowContactInRemovals', 'Y', 'Show contact names at the addresses'],
    ['ShowInvDetailsDate', 'Y', 'Show dates on the account'],
    ['ShowDDIDInDiary', 'N', 'Show diary numbers'],
    ['UseNewDiaryAddress', 'N', 'Diary entries have their own addresses'],
    ['EstMoveDisplay', 'Y', 'Show the estimated moving date'],
    ['JTCCombine', 'N', 'Combine charges of one type'],
    ['StopStatusUpdate', 'N', 'Keep the status when a job is sent'],
    ...replaceableWords.split(' ').map((word) => [`${word}Name`, '', `The company's own word for "${word}"`]),
  ],
);
