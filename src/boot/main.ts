import { setFlagsFromString } from 'node:v8';
import { HOST_ALLOCATOR } from '../foundation/system/hostAllocator.ts';
import { SMALL_YOUNG_HEAP } from '../foundation/system/smallYoungHeap.ts';

// Without a listener, this signal opens Node's inspector, and with it the user's tokens to any local program.
process.on('SIGUSR1', () => {});

for (const name of Object.keys(HOST_ALLOCATOR)) delete process.env[name];
setFlagsFromString(SMALL_YOUNG_HEAP.whileRunning);

void import('./startHost.ts').then(({ startHost }) => startHost(import.meta.dirname));
