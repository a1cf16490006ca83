import { expect, test, vi } from 'vitest';
import { deepLinkRoute, locationRoute } from '../../../foundation/deeplink/route.ts';
import { routeString } from '../../../foundation/deeplink/routeParam.ts';
import { declareDeepLinkSurface } from '../../../foundation/deeplink/surface.ts';
import { declareEntrypoint } from './declareEntrypoint.ts';
import { bindDeepLinkViews } from './deepLinkViews.ts';
import { buildEntrypointCatalog } from './entrypointCatalog.ts';
import { filesOf } from './testing/navigationOf.ts';

test('deep links open their views, and unknown or invalid ones are refused', () => {
  const help = declareEntrypoint();
  const catalog = buildEntrypointCatalog(filesOf({ 'help/views/overlay': help }));
  const kit = declareDeepLinkSurface({
    authority: 'app',
    schemes: ['test'],
    maxUrlLength: 200,
    routes: {
      wake: deepLinkRoute('/v1/wake'),
      help: deepLinkRoute('/v1/help', { topic: routeString() }),
      open: locationRoute('/v1/open'),
      later: deepLinkRoute('/v1/later'),
    },
  });
  const told: unknown[] = [];
  const helpView = vi.fn((_params: { topic: string }, _sequence: number) => help.link());
  const handle = bindDeepLinkViews(
    kit,
    { wake: null, help: helpView, open: ({ location }) => location },
    { open: ({ entrypointId }) => told.push(entrypointId) },
    {
      onRefused: (reason) => told.push(reason),
      onLocationRejected: (route, { reason }) => told.push(`${route}: ${reason}`),
      catalog,
    },
  );
  for (const path of [
    'wake',
    'help?topic=bots',
    'open?location=overlay:help',
    'open?location=overlay:gone',
    'later',
  ]) {
    const result = kit.parse(`test://app/v1/${path}`);
    handle(result.ok && result.parsed.link);
  }
  handle({ route: 'help' });
  expect(told).toEqual(['help', 'help', 'open: entrypoint', 'unbound-route', 'invalid-payload']);
  expect(helpView).toHaveBeenCalledWith({ topic: 'bots' }, 2);
});
