import type { Remcost } from '#database/rows';
import { measures } from '#session/formats/measures';
import { product } from '#values/units';
import { varcheck } from '#values/varcheck';
import { type LineValues as ItemChange, toInteger } from '../adding/itemValues';
import { quantityOf } from '../quantityOf';
import { addKeypadPackingChange, addPackingChange, scaleProportionally } from './repack';

/*
 * The changes of an item when the user changes its quantity or its volume: totals, weights, insured value and packing
 * follow.
 */

const toNumber = varcheck.getValidParseFloatValue;

const multiply = (value: string, quantity: string, decimals = 2): string =>
  (toNumber(value) * toNumber(quantity)).toFixed(decimals);

/** Returns an entered quantity as it is stored: as a whole number, and at least 1. */
export const parseQuantity = (entered: string | number): string => String(quantityOf({ rcest: entered }));

/** Returns the volume of a single item, in the user's unit. */
export const volumeInUserUnit = ({ rccube }: Pick<Remcost, 'rccube'>): string => measures.calcVolume(rccube, true);

export const totalWeightsOf = ({ rclbs, rckgs, rcest }: Remcost): ItemChange => ({
  rclbstotal: product(rclbs, rcest),
  rckgstotal: product(rckgs, rcest),
});

/** Returns the new quantity with the total volume, the total weights and the insured value that follow from it. */
function createQuantityValues(line: Remcost, newQuantity: string): ItemChange {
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

/** Returns the change of an item when the user has entered another quantity. */
export const createQuantityChange = (line: Remcost, entered: string | number): ItemChange =>
  addKeypadPackingChange(createQuantityValues(line, parseQuantity(entered)), line);

/**
 * Returns the change of an item when the user has entered a volume in their unit. If they have left the volume as it
 * was shown, the stored one is kept, because it may have more digits.
 */
export function createVolumeChange(line: Remcost, entered: string): ItemChange {
  const rccube =
    entered === volumeInUserUnit(line) ? line.rccube : measures.calcVolume(Number(entered) < 0 ? '0' : entered);
  return addKeypadPackingChange({ rccube, rccubetot: measures.totalVolume(rccube, quantityOf(line)) }, line);
}

/**
 * Returns the change of an item whose quantity grows by `count`, or shrinks if it is negative. Another tap on the same
 * entry of the catalogue adds 1, and Undo subtracts it.
 */
export function createQuantityIncrease(line: Remcost, count: number): ItemChange {
  const newQuantity = String(toInteger(line.rcest) + count);
  // A volume without decimals gets a total without decimals.
  const rccubetot = line.rccube.includes('.')
    ? measures.totalVolume(line.rccube, newQuantity)
    : multiply(line.rccube, newQuantity, 0);
  return addPackingChange({ ...createQuantityValues(line, newQuantity), rccubetot }, line);
}

export const createQuantityIncrement = (line: Remcost): ItemChange => createQuantityIncrease(line, 1);

/**
 * Returns the change of an item whose volume grows by a step in the user's unit. Its packing and weights stay as they
 * are.
 */
export function createVolumeIncrease(line: Remcost, step: number): ItemChange {
  const newVolume = String(toNumber(volumeInUserUnit(line)) + step);
  return {
    rccube: measures.calcVolume(multiply(newVolume, '1')),
    rccubetot: measures.calcVolume(multiply(newVolume, String(quantityOf(line)))),
  };
}
