let audioContext: AudioContext | undefined;

/** Plays a short tone and vibrates, because people who scan labels look at the items and not at the screen. */
export function beep(): void {
  navigator.vibrate?.(150);
  audioContext ??= new AudioContext();
  void audioContext.resume();
  const tone = new OscillatorNode(audioContext, { frequency: 880 });
  tone.connect(new GainNode(audioContext, { gain: 0.3 })).connect(audioContext.destination);
  tone.start();
  tone.stop(audioContext.currentTime + 0.15);
}
