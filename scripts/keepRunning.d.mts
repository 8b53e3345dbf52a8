import type { SpawnOptions } from 'node:child_process';

export function keepRunning(
  program: string[],
  options: SpawnOptions,
  onEnd: (code: number) => void,
  patience?: number,
): { stop(signal?: NodeJS.Signals): void };
