import { getBuffer } from '#session/codes';

/** The office's colour numbers, from 1. */
const numbered = [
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

const colours = new Map([
  ...numbered.map((parts, at) => [String(at + 1), `rgb(${parts})`] as const),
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

/** The colour that the office gave a destination, or that goes with its name; the empty text for none. */
export function destColour(destination: string): string {
  const number = getBuffer('Destination', destination).record.cpackfilter;
  return (number && colours.get(number)) || colours.get(destination) || '';
}

/** The colour of a lot's labels. Only letters and digits of what was typed reach the style. */
export function lotColour(lot: string): string {
  const plain = (text: string) => text.replace(/[^a-z\d]/gi, '').toLowerCase();
  const { cex } = getBuffer('Colour', lot).record;
  return cex ? `#${plain(cex)}` : plain(lot);
}
