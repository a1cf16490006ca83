import type { Interceptor } from '@connectrpc/connect';
import { repeatCutOffRead } from '../../../foundation/network/cutOff.ts';

/** By their names, these calls change nothing. */
const READ = /^(?:Get|List|Lookup|Read|Search)[A-Z]/;

export const repeatCutOffReads: Interceptor = (next) => (request) =>
  !request.stream && READ.test(request.method.name) ? repeatCutOffRead(() => next(request)) : next(request);
