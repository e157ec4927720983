let sound: AudioContext | undefined;

/** A short tone and a shake, for who is looking at the load and not at the screen. */
export function beep(): void {
  navigator.vibrate?.(150);
  sound ??= new AudioContext();
  void sound.resume();
  const tone = new OscillatorNode(sound, { frequency: 880 });
  tone.connect(new GainNode(sound, { gain: 0.3 })).connect(sound.destination);
  tone.start();
  tone.stop(sound.currentTime + 0.15);
}
