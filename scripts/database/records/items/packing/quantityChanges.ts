import type { JobLine } from '#database/rows';
import { measures } from '#session/formats/measures';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';
import { type LineValues as ItemChange, toInteger } from '../adding/itemValues';
import { keepTextIfEqual } from '../materials/quantities';
import { quantityOf } from '../quantityOf';
import { addPackingChange, scaleProportionally, withUpdatedPackingFromKeypad } from './repack';

/*
 * When the user changes the quantity or the volume of an item, other values have to change as well: the total volume,
 * the weights, the insured value and the packing materials. The functions here return all changed values.
 */

const toNumber = varcheck.getValidParseFloatValue;

/** Unlike `product`, always rounds the result. */
const multiplyAndRound = (value: string, quantity: string, decimals = 2): string =>
  (toNumber(value) * toNumber(quantity)).toFixed(decimals);

/**
 * Returns a whole number, and at least 1. If the server has written the `stored` quantity as "2.00", this text stays,
 * because "2" would count as a change.
 */
export const parseQuantity = (entered: string | number, stored = ''): string =>
  keepTextIfEqual(stored, String(quantityOf({ rcest: entered })));

export const volumeInUserUnit = ({ rccube }: Pick<JobLine, 'rccube'>): string => measures.calcVolume(rccube, true);

export const totalWeightsOf = ({ rclbs: pounds, rckgs: kilograms, rcest: quantity }: JobLine): ItemChange => ({
  rclbstotal: product(pounds, quantity),
  rckgstotal: product(kilograms, quantity),
});

function createQuantityValues(line: JobLine, newQuantity: string): ItemChange {
  const { rcest: oldQuantity, rcinstotal: insuredValue } = line;
  const shouldUpdateInsurance = newQuantity !== oldQuantity && toInteger(insuredValue) > 0;
  return {
    rcest: newQuantity,
    rccubetot: measures.totalVolume(line.rccube, newQuantity),
    ...totalWeightsOf({ ...line, rcest: newQuantity }),
    ...(shouldUpdateInsurance && {
      rcinstotal: scaleProportionally(String(toInteger(insuredValue)), oldQuantity, newQuantity, 0),
    }),
  };
}

export const createQuantityChange = (line: JobLine, entered: string | number): ItemChange =>
  withUpdatedPackingFromKeypad(createQuantityValues(line, parseQuantity(entered, line.rcest)), line);

/**
 * `entered` is in the user's unit. If it is the shown volume, the stored one is kept, because it may have more
 * decimals.
 */
export function createVolumeChange(line: JobLine, entered: string): ItemChange {
  const isUnchanged = entered === volumeInUserUnit(line);
  const newVolume = isUnchanged ? line.rccube : measures.calcVolume(Number(entered) < 0 ? '0' : entered);
  const newTotalVolume = measures.totalVolume(newVolume, quantityOf(line));
  return withUpdatedPackingFromKeypad({ rccube: newVolume, rccubetot: newTotalVolume }, line);
}

/** `count` may be negative: Undo adds -1. */
export function createQuantityIncrease(line: JobLine, count: number): ItemChange {
  const { rcest: quantity, rccube: volume } = line;
  const newQuantity = String(toInteger(quantity) + count);
  const newTotalVolume = volume.includes('.')
    ? measures.totalVolume(volume, newQuantity)
    : multiplyAndRound(volume, newQuantity, 0);
  return addPackingChange({ ...createQuantityValues(line, newQuantity), rccubetot: newTotalVolume }, line);
}

export const createQuantityIncrement = (line: JobLine): ItemChange => createQuantityIncrease(line, 1);

/** `step` is in the user's unit. The packing and the weights of the item don't change. */
export function createVolumeIncrease(line: JobLine, step: number): ItemChange {
  const newVolume = String(toNumber(volumeInUserUnit(line)) + step);
  return {
    rccube: measures.calcVolume(multiplyAndRound(newVolume, '1')),
    rccubetot: measures.calcVolume(multiplyAndRound(newVolume, String(quantityOf(line)))),
  };
}
