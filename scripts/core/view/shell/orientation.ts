import { computed, effect } from '@preact/signals-core';
import { screen } from '#device/screen';
import { getSetting } from '#session/codes';
import { current } from '#session/current';

type Orientation = 'portrait' | 'landscape';

function lock(name: string): void {
  const wanted = name.toLowerCase();
  const isKnown = wanted === 'portrait' || wanted === 'landscape';
  void screen.lockOrientation(isKnown ? wanted : undefined);
}

const chosen = () => getSetting('LockScreenOrientation').value || 'Portrait';

function present(): Orientation {
  const { width, height } = screen.size();
  return width > height ? 'landscape' : 'portrait';
}

/** Holds the screen as the setting says, from now on; a small device always stands upright. */
export function applyOrientationSetting(): void {
  const wanted = computed(() => (current.deviceSize === 'small' ? 'portrait' : chosen()));
  effect(() => lock(wanted.value));
}

// Offered by name; the app itself has no caller.
/** Holds the screen as it is now (`true`), in the orientation named, or as the setting says. */
export const lockOrientation = (wanted?: boolean | Orientation): void =>
  lock(wanted === true ? present() : wanted || chosen());
