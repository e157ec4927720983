import { within } from '#device/breathe';

/** Answers latitude and longitude with a comma between them. */
type Locate = (afresh?: boolean) => Promise<string>;

/** An entry must be on the device before the phone goes back into the pocket, satellite or not. */
const patience = 10_000;

let locate: Locate = async () => '';

/** The maps come in at start: they know where the device is. */
export const locateWith = (maps: Locate): void => {
  locate = maps;
};

/** Where the device is, for what is written now; empty when that can't be had. It never fails. */
export async function whereabouts(afresh?: boolean): Promise<string> {
  const found = locate(afresh).catch(() => '');
  return within(patience, found, '');
}
