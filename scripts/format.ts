import { spawnSync } from 'node:child_process';
import { root } from './build/root.ts';

/** Formats all that was changed by hand. */
process.exitCode = spawnSync('biome', ['format', '--write'], { cwd: root, stdio: 'inherit' }).status ?? 1;
