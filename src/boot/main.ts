import { Module } from 'node:module';
import { delimiter, join } from 'node:path';
import { setFlagsFromString } from 'node:v8';
import { SMALL_YOUNG_HEAP } from '../foundation/system/smallYoungHeap.ts';

// Without a listener, this signal opens Node's inspector, and with it the user's tokens to any local program.
process.on('SIGUSR1', () => {});

setFlagsFromString(SMALL_YOUNG_HEAP);

/** Packages that a packaged app brings lie here, and the code that needs them must not be loaded any earlier. */
const deps = join(import.meta.dirname, '..', 'deps');
process.env.NODE_PATH = [deps, process.env.NODE_PATH].filter(Boolean).join(delimiter);
(Module as unknown as { _initPaths(): void })._initPaths();

void import('./startHost.ts').then(({ startHost }) => startHost(import.meta.dirname));
