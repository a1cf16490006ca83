import { createServices } from '../services.ts';

/** A host that does nothing but keep one service, until somebody ends it. */
createServices()
  .start(`${import.meta.dirname}/echoService.ts`, { name: 'echo' })
  .post('hello');
