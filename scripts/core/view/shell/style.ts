/*
 * Turns the office's settings into one record of style variables. The table of colours pairs a
 * variable with its setting, and the background adds four more values, chosen by its type: a plain
 * colour, a picture or nothing. The settings are read at each call, so a caller has to call again
 * to see a change.
 */
import { getSetting } from '#session/codes';

/** The colours that the office may set, by style variable. */
const colours = {
  tabstripBackgroundColor: 'TabstripBackground',
  tabstripIconColor: 'TabstripIcon',
  tabstripTextColor: 'TabstripText',
  navbarBackgroundColor: 'NavigationBarBackground',
  navbarTextColor: 'NavigationBarText',
  fieldColor: 'Field',
  labelColor: 'Label',
  textColor: 'Text',
  sectionColor: 'SectionBackground',
  sectionBorderColor: 'SectionBorder',
  currentBackgroundColor: 'CurrentBackground',
  currentTextColor: 'CurrentText',
  buttonBackgroundColor: 'ButtonBackground',
  buttonSelectedColor: 'ButtonSelected',
  buttonHighlightColor: 'ButtonHighlight',
};

const noBackground = {
  backgroundImage: 'inherit',
  backgroundSize: 'inherit',
  backgroundColor: 'inherit',
  backgroundRepeat: 'inherit',
};

export type StyleVariables = Record<keyof typeof colours | keyof typeof noBackground, string>;

function background(): typeof noBackground {
  if (getSetting('BackgroundType').value === 'Color') {
    // Only the colour differs from the neutral values. Without a chosen colour it stays `inherit`.
    return { ...noBackground, backgroundColor: getSetting('BackgroundColor').value || 'inherit' };
  }
  const image = getSetting('BackgroundImage').value;
  if (!image) return noBackground;
  // A value with a slash is used as an address as it stands. A bare name becomes a file in
  // `include`: `wood` gives `include/wood.png`.
  return {
    backgroundImage: image.includes('/') ? image : `include/${image}.png`,
    backgroundSize: 'cover',
    backgroundColor: '#ffffff',
    backgroundRepeat: 'no-repeat',
  };
}

/** The user's look, worked out from the settings: colours, and the address of the picture behind the pages. */
export function styleVariables(): StyleVariables {
  const chosen = Object.entries(colours).map(([variable, setting]) => [variable, getSetting(setting).value]);
  return { ...Object.fromEntries(chosen), ...background() };
}
