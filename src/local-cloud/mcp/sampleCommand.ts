import { serveStdio } from '@modelcontextprotocol/server/stdio';
import { createSampleServer } from './sampleServer.ts';

// The process that started this one speaks to it, and ends it by closing its input.
serveStdio(createSampleServer);
