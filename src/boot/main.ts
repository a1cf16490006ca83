import { setFlagsFromString } from 'node:v8';
import { SMALL_YOUNG_HEAP } from '../foundation/system/smallYoungHeap.ts';

// Without a listener, this signal opens Node's inspector, and with it the user's tokens to any local program.
process.on('SIGUSR1', () => {});

setFlagsFromString(SMALL_YOUNG_HEAP);

void import('./startHost.ts').then(({ startHost }) => startHost(import.meta.dirname));
