import { resolve } from 'node:path';
import { createChromiumRuntime } from '../../src/desktop-runtime/chromium/chromiumRuntime.ts';
import bridge from './bridge.ts?script';
import { testFacts } from './facts.ts';
import { walkRoad } from './road.ts';

const runtime = createChromiumRuntime(testFacts, { pagesFolder: resolve('e2e/runtime/pages') });
await walkRoad(runtime, bridge, (line) => console.log(JSON.stringify(line)));
