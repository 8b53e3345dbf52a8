/** Makes the timer's sounds anew: `npx tsx server/seed/artwork/sounds.ts`. Needs the program `lame`. */
import { spawnSync } from 'node:child_process';
import { join } from 'node:path';
import { random } from '@/kit/rules/randomNumbers';

/**
 * Samples per second. The same value is passed to lame in kilohertz, so pitch and speed stay right
 * if it changes.
 */
const RATE = 32_000;
/**
 * Length of a finished loop. The four chords of 10 seconds, the eight melody notes 5 seconds apart
 * and the 10 second swell of the waves all fit it exactly, so change them together.
 */
const SECONDS = 40;
/** The end flows into the beginning over this time, so that the loop isn't heard. */
const BLEND = 4;

/**
 * Takes a number of samples, not seconds. The level is free, since save scales each sound by its
 * loudest sample.
 */
type Sound = (length: number) => Float32Array;

/** Noise without its sharp edge; `softness` 0 to 1. */
function softNoise(length: number, seed: number, softness: (second: number) => number): Float32Array {
  const next = random(seed);
  const samples = new Float32Array(length);
  let [low, lower] = [0, 0];
  for (let i = 0; i < length; i++) {
    // Softness 0 gives speed 1 and leaves the noise as it is. It must stay below 1, because speed
    // 0 would make the division below 0 by 0.
    const speed = 1 - softness(i / RATE);
    low += (next() * 2 - 1 - low) * speed;
    lower += (low - lower) * speed;
    // Two rounds of smoothing make the noise quieter, and this division makes up for part of that.
    samples[i] = lower / Math.sqrt(speed);
  }
  return samples;
}

const rain: Sound = (length) => {
  const far = softNoise(length, 3, () => 0.86);
  const near = softNoise(length, 8, () => 0.45);
  const next = random(21);
  const samples = far.map((value, i) => value * 0.5 + (near[i] ?? 0) * 0.1);
  for (let drop = 0; drop < SECONDS * 26; drop++) {
    // The margin of 2000 keeps all 1800 samples of a drop, about 56 milliseconds, inside the
    // array.
    const start = Math.floor(next() * (length - 2000));
    const [pitch, volume] = [900 + next() * 2600, 0.02 + next() * 0.05];
    for (let i = 0; i < 1800; i++)
      samples[start + i] =
        (samples[start + i] ?? 0) + Math.sin((i / RATE) * pitch * 6.283) * volume * Math.exp(-i / 260);
  }
  return samples;
};

const waves: Sound = (length) => {
  // Rises from 0 to 1 at 5 seconds and is back at 0 at 10. The power makes the lulls longer than
  // the crests.
  const swell = (second: number) => (0.5 - 0.5 * Math.cos((second / 10) * 6.283)) ** 1.6;
  // At the crest softness drops from 0.93 to 0.71, so the surf gets brighter as well as louder.
  const surf = softNoise(length, 5, (second) => 0.93 - swell(second) * 0.22);
  return surf.map((value, i) => value * (0.14 + swell(i / RATE) * 0.75));
};

const CHORDS = [
  [130.81, 196.0, 246.94, 329.63],
  [110.0, 164.81, 261.63, 329.63],
  [87.31, 174.61, 220.0, 329.63],
  [98.0, 196.0, 246.94, 293.66],
];
const MELODY = [659.26, 587.33, 783.99, 493.88, 523.25, 659.26, 440.0, 587.33];

const chords: Sound = (length) => {
  const samples = new Float32Array(length);
  const add = (start: number, seconds: number, pitch: number, volume: number, rise: number, fall: number) => {
    for (let i = 0; i < seconds * RATE; i++) {
      const t = i / RATE;
      // A straight rise, then an exponential fall, then a fade over the last half second. Without
      // that fade a chord note would stop at about a fifth of its level and click.
      const shape = Math.min(1, t / rise) * Math.exp(-Math.max(0, t - rise) / fall) * Math.min(1, (seconds - t) / 0.5);
      // The second tone is slightly sharp and beats slowly against the first: at 220 Hz they
      // differ by 0.66 Hz. The third is a faint octave.
      const tone =
        Math.sin(t * pitch * 6.283) +
        Math.sin(t * pitch * 1.003 * 6.283) * 0.6 +
        Math.sin(t * pitch * 2 * 6.283) * 0.12;
      // Notes that sound on past the end go on at the beginning.
      const at = (Math.floor(start * RATE) + i) % length;
      samples[at] = (samples[at] ?? 0) + tone * volume * shape;
    }
  };
  // Chords last 14 seconds but start every 10, so each one fades under the next.
  for (const [bar, chord] of CHORDS.entries()) for (const pitch of chord) add(bar * 10, 14, pitch, 0.055, 3, 7);
  for (const [i, pitch] of MELODY.entries())
    for (const echo of [0, 1, 2]) add(i * 5 + 1.5 + echo * 0.9, 5, pitch, 0.05 * 0.45 ** echo, 0.02, 1.2);
  return samples;
};

function looped(sound: Sound): Float32Array {
  const [length, blend] = [SECONDS * RATE, BLEND * RATE];
  // Makes 44 seconds for a loop of 40, and the extra 4 are mixed into the beginning.
  const long = sound(length + blend);
  const samples = long.slice(0, length);
  for (let i = 0; i < blend; i++) {
    const share = i / blend;
    // The first sample is wholly long[length], which directly follows the last sample of the loop,
    // so the jump back has no seam. Square roots keep the loudness of unrelated noise steady:
    // halfway both weigh 0.71, and their squares add up to 1.
    samples[i] = (long[i] ?? 0) * Math.sqrt(share) + (long[length + i] ?? 0) * Math.sqrt(1 - share);
  }
  return samples;
}

function save(name: string, samples: Float32Array): void {
  const loudest = samples.reduce((most, value) => Math.max(most, Math.abs(value)), 0);
  // Puts the loudest sample at 22000 of the possible 32767, which leaves some headroom for the MP3
  // encoding.
  const bytes = Int16Array.from(samples, (value) => (value / loudest) * 22_000);
  const file = join(import.meta.dirname, `../assets/${name}.mp3`);
  // The input is raw samples without a header, so rate, mono, sign and width must be stated and
  // must match the Int16Array.
  const options = ['--quiet', '-r', '-s', String(RATE / 1000), '-m', 'm', '--signed', '--bitwidth', '16', '-b', '56'];
  const { status, error } = spawnSync('lame', [...options, '-', file], { input: Buffer.from(bytes.buffer) });
  // If lame can't be started, status is null and error says why. Otherwise a status other than 0
  // becomes the message.
  if (status !== 0) throw error ?? new Error(`lame ended with ${status}`);
}

// These calls run as soon as the module is loaded, so importing it writes the files too.
save('sound_rain', looped(rain));
save('sound_waves', looped(waves));
// Its notes wrap around by themselves.
save('sound_chords', chords(SECONDS * RATE));
