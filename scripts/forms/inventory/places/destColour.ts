import { getBuffer } from '#session/codes';

/**
 * The office can choose one of these colours for each destination. The server only sends the position of the colour in
 * this list, beginning with 1.
 */
const numberedColours = [
  '0,0,128',
  '0, 128, 0',
  '0, 128, 128',
  '128, 0, 0',
  '128, 0, 128',
  '128, 128, 0',
  '128, 128, 128',
  '192, 192, 192',
  '0, 0, 255',
  '0, 255, 0',
  '0, 255, 255',
  '255, 0, 0',
  '255, 0, 255',
  '255, 255, 0',
  '255, 255, 255',
  '255, 255, 215',
  '225, 255, 204',
  '240, 255, 255',
  '255, 220, 220',
  '255, 231, 206',
  '239, 239, 239',
  '255, 231, 206',
  '223, 223, 223',
  '217, 213, 204',
  '244, 250, 255',
  '240, 248, 255',
  '204, 230, 255',
  '187, 221, 255',
  '179, 217, 255',
  '166, 210, 255',
  '149, 202, 255',
  '132, 193, 255',
  '119, 187, 255',
  '91, 173, 255',
  '255, 128, 64',
];

/** The keys are the positions in `numberedColours`, and the names of destinations with a default colour. */
const destinationColours = new Map([
  ...numberedColours.map((parts, index) => [String(index + 1), `rgb(${parts})`] as const),
  ['Sea Freight', 'Aqua'],
  ['Air Freight', 'LightBlue'],
  ['Store', 'LemonChiffon'],
  ['Not Going', 'Red'],
  ['Residence', 'White'],
  ['Optional', 'WhiteSmoke'],
  ['Address2', 'Plum'],
  ['Address3', 'LightGreen'],
  ['Office', 'PeachPuff'],
  ['Linked', 'Green'],
  ['Complete', 'Green'],
  ['', 'Gainsboro'],
]);

export function destColour(destination: string): string {
  const colourNumber = getBuffer('Destination', destination).record.cpackfilter;
  return (colourNumber && destinationColours.get(colourNumber)) || destinationColours.get(destination) || '';
}

/** The user may have typed the name of the lot, so only its letters and digits are used as a CSS colour. */
export function lotColour(lot: string): string {
  const removeSpecialCharacters = (text: string) => text.replace(/[^a-z\d]/gi, '').toLowerCase();
  const { cex: hexCode } = getBuffer('Colour', lot).record;
  return hexCode ? `#${removeSpecialCharacters(hexCode)}` : removeSpecialCharacters(lot);
}
