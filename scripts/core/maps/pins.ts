import type { Pin } from '#device/maps/provider';

const style = { rotation: 180, fillColor: '#cc0000', fillOpacity: 0.7, strokeColor: '#333333', strokeWeight: 1 };

/** The drop is upside down, because the style turns it by 180 degrees. */
const createDropPath = (x: number, y: number, radius: number): string =>
  `M${x} ${y}l${-radius * 0.87} ${radius * 1.5}a${radius} ${radius} 0 1 0 ${radius * 1.74} 0z`;

/** Both pins look almost the same. The app doesn't use `pin` yet. Keep it and its name. */
export const pin: Pin = { ...style, path: createDropPath(256, -86, 170), x: 256, y: -86, scale: 0.08 };
export const kpin: Pin = { ...style, path: createDropPath(568, -190, 360), x: 568, y: -190, scale: 0.04 };

/** `kdef` is the default. The app doesn't use `def` yet. Keep it and its name. */
export const pins = {
  def: pin,
  kdef: kpin,
  office: { ...kpin, fillColor: '#ffa500' },
  user: { ...kpin, fillColor: '#009900' },
} satisfies Record<string, Pin>;

export const detectPin = (desc = ''): Pin => (/^user/i.test(desc) ? pins.user : pins.kdef);
