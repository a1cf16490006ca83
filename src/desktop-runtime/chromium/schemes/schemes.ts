import type { Schemes } from '../../contract/schemes.ts';
import { loadableAddress } from './addresses.ts';

export interface ServedSchemes extends Schemes {
  readonly names: ReadonlySet<string>;
  answer(name: string, request: Request): Promise<Response>;
}

export function createSchemes(isReady: () => boolean): ServedSchemes {
  const names = new Set<string>();
  const handlers = new Map<string, (request: Request) => Promise<Response>>();
  return {
    names,
    register(list) {
      if (isReady()) throw new Error('schemes must be registered before the runtime is ready');
      if (names.size > 0) throw new Error('schemes can be registered only once');
      // Local files have a scheme of the browser's own.
      for (const { name } of list) if (name !== 'file') names.add(name);
    },
    serve(name, fn) {
      if (!names.has(name)) throw new Error(`scheme "${name}" is not registered`);
      if (handlers.has(name)) throw new Error(`scheme "${name}" is served already`);
      handlers.set(name, fn);
      return () => {
        if (handlers.get(name) === fn) handlers.delete(name);
      };
    },
    loadable: loadableAddress,
    async answer(name, request) {
      const handler = handlers.get(name);
      return handler ? handler(request) : new Response(null, { status: 404 });
    },
  };
}
