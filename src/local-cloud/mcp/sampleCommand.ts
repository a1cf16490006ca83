import { serveStdio } from '@modelcontextprotocol/server/stdio';
import { createSampleServer } from './sampleServer.ts';

// Whoever started this process speaks to it, and ends it by closing its input.
serveStdio(createSampleServer);
