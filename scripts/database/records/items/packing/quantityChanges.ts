import type { JobLine } from '#database/rows';
import { measures } from '#session/formats/measures';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';
import { type LineValues as ItemChange, toInteger } from '../adding/itemValues';
import { quantityOf } from '../quantityOf';
import { addPackingChange, scaleProportionally, withUpdatedPackingFromKeypad } from './repack';

/*
 * When the user changes the quantity or the volume of an item, other values have to change as well: the total volume,
 * the weights, the insured value and the packing materials. The functions here return all changed values.
 */

const toNumber = varcheck.getValidParseFloatValue;

/** Multiplies the numbers at the start of two texts. Unlike `product`, always rounds the result. */
const multiplyAndRound = (value: string, quantity: string, decimals = 2): string =>
  (toNumber(value) * toNumber(quantity)).toFixed(decimals);

/** Returns an entered quantity as it is stored: as a whole number, and at least 1. */
export const parseQuantity = (entered: string | number): string => String(quantityOf({ rcest: entered }));

/** Returns the volume of a single item, in the user's unit. */
export const volumeInUserUnit = ({ rccube }: Pick<JobLine, 'rccube'>): string => measures.calcVolume(rccube, true);

/** Returns the weight of all pieces of an item, in pounds and kilograms. */
export const totalWeightsOf = ({ rclbs: pounds, rckgs: kilograms, rcest: quantity }: JobLine): ItemChange => ({
  rclbstotal: product(pounds, quantity),
  rckgstotal: product(kilograms, quantity),
});

/**
 * Returns the new quantity of an item together with the total volume, the total weights and the insured value for this
 * quantity.
 */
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

/**
 * Returns the changed values of an item, such as its total volume and its packing materials, after the user has entered
 * another quantity with the keypad.
 */
export const createQuantityChange = (line: JobLine, entered: string | number): ItemChange =>
  withUpdatedPackingFromKeypad(createQuantityValues(line, parseQuantity(entered)), line);

/**
 * Returns the changed values of an item after the user has entered its volume in their unit, which `calcVolume`
 * converts to the stored unit. If they haven't changed the shown volume, the stored one is kept, because it may have
 * more decimals.
 */
export function createVolumeChange(line: JobLine, entered: string): ItemChange {
  const isUnchanged = entered === volumeInUserUnit(line);
  const newVolume = isUnchanged ? line.rccube : measures.calcVolume(Number(entered) < 0 ? '0' : entered);
  const newTotalVolume = measures.totalVolume(newVolume, quantityOf(line));
  return withUpdatedPackingFromKeypad({ rccube: newVolume, rccubetot: newTotalVolume }, line);
}

/**
 * Returns the changed values of an item after `count` was added to its quantity. For example, another tap on the same
 * entry of the catalogue adds 1, and Undo adds -1.
 */
export function createQuantityIncrease(line: JobLine, count: number): ItemChange {
  const { rcest: quantity, rccube: volume } = line;
  const newQuantity = String(toInteger(quantity) + count);
  // If the volume has no decimals, the total volume gets none either.
  const newTotalVolume = volume.includes('.')
    ? measures.totalVolume(volume, newQuantity)
    : multiplyAndRound(volume, newQuantity, 0);
  return addPackingChange({ ...createQuantityValues(line, newQuantity), rccubetot: newTotalVolume }, line);
}

export const createQuantityIncrement = (line: JobLine): ItemChange => createQuantityIncrease(line, 1);

/**
 * Returns the changed volume of an item after a tap on a step button. `step` is in the user's unit. The packing and the
 * weights of the item don't change.
 */
export function createVolumeIncrease(line: JobLine, step: number): ItemChange {
  const newVolume = String(toNumber(volumeInUserUnit(line)) + step);
  return {
    rccube: measures.calcVolume(multiplyAndRound(newVolume, '1')),
    rccubetot: measures.calcVolume(multiplyAndRound(newVolume, String(quantityOf(line)))),
  };
}
