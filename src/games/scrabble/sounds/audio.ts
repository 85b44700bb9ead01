/** All sounds are made on the device, from oscillators; without them everything stays silent. */

type Buses = { context: AudioContext; master: GainNode; music: GainNode };
/**
 * One context with its two volume buses serves every sound; it is made on first use and kept.
 */
let buses: Buses | null = null;

export function ensureGameAudio(): Buses | null {
  if (buses) return buses;
  const Context =
    window.AudioContext ?? (window as { webkitAudioContext?: typeof AudioContext }).webkitAudioContext;
  // Null tells the callers to do without sound.
  if (!Context) return null;
  const context = new Context();
  const bus = (volume: number, target: AudioNode) => {
    const gain = context.createGain();
    gain.gain.value = volume;
    gain.connect(target);
    return gain;
  };
  const master = bus(0.38, context.destination);
  // The music bus runs through the master, so the volumes multiply: 0.2 × 0.38 gives 0.076 at the
  // output.
  buses = { context, master, music: bus(0.2, master) };
  return buses;
}

/** Browsers start sound only after a press. */
export function resumeGameAudio(): Buses | null {
  const audio = ensureGameAudio();
  // The note is not held back until the context has resumed, and a refusal is swallowed, since a
  // missing sound shouldn't disturb the game.
  if (audio?.context.state === 'suspended') audio.context.resume().catch(() => undefined);
  return audio;
}

type Note = { type?: OscillatorType; gain?: number; bus?: 'master' | 'music' };

export function playNote(
  frequency: number,
  delay = 0,
  duration = 0.16,
  { type = 'sine', gain = 0.13, bus = 'master' }: Note = {},
): void {
  const audio = ensureGameAudio();
  if (!audio) return;
  const { context } = audio;
  const start = context.currentTime + delay;
  const oscillator = context.createOscillator();
  const volume = context.createGain();
  oscillator.type = type;
  oscillator.frequency.value = frequency;
  // An exponential ramp can't start from or reach zero, hence the tiny 0.0001 at both ends and the
  // floor of 0.001 for the peak.
  volume.gain.setValueAtTime(0.0001, start);
  volume.gain.exponentialRampToValueAtTime(Math.max(0.001, gain), start + 0.018);
  volume.gain.exponentialRampToValueAtTime(0.0001, start + duration);
  oscillator.connect(volume).connect(audio[bus]);
  oscillator.start(start);
  // Stops 0.03 seconds after the fade has ended, to avoid a click. With the default duration the
  // note peaks at 0.018, fades until 0.16 and stops at 0.19.
  oscillator.stop(start + duration + 0.03);
}
