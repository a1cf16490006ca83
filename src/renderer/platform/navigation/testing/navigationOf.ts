import { onTestFinished } from 'vitest';
import { installErrorClient } from '../../errorReports.ts';
import type { EntrypointViewComponent } from '../catalog/entrypoint.ts';
import { createNavigationRuntime, type NavigationOptions } from '../createNavigationRuntime.ts';
import type { EntrypointDeclaration } from '../declareEntrypoint.ts';
import { buildEntrypointCatalog, type CatalogOptions } from '../entrypointCatalog.ts';
import { locationTextOf } from '../entrypointLink.ts';

const nothing: EntrypointViewComponent = () => null;

/** The files of declarations by their folders, such as `notes/views/workspace`. */
export const filesOf = (
  declarations: Record<string, EntrypointDeclaration>,
  more: Record<string, unknown> = {},
) => {
  const files = Object.entries(declarations).flatMap(([folder, declaration]) => [
    [`${folder}/entrypoint`, { default: declaration }] as const,
    [`${folder}/view`, async () => ({ default: nothing })] as const,
  ]);
  return Object.entries({ ...Object.fromEntries(files), ...more }).map(([name, module]) => ({
    path: `../../${name}.ts`,
    module,
  }));
};

/** A window's navigation, without a window. Failures of views gather in `errors`. */
export function navigationOf(
  declarations: Record<string, EntrypointDeclaration>,
  { files, navigation, ...options }: CatalogOptions & { files?: object; navigation?: NavigationOptions } = {},
) {
  const errors: string[] = [];
  installErrorClient(() => {});
  onTestFinished(() => installErrorClient(null));
  const catalog = buildEntrypointCatalog(filesOf(declarations, { ...files }), options);
  const runtime = createNavigationRuntime(catalog, {
    ...navigation,
    onEntrypointError: ({ entrypointId, phase, error }) =>
      errors.push(`${entrypointId} ${phase}: ${(error as Error).message}`),
  });
  onTestFinished(runtime.dispose);
  const { actions, store, tilesets } = runtime;
  void actions.restore(null);
  return {
    runtime,
    actions,
    store,
    tilesets,
    errors,
    /** The location texts of a surface's views. */
    shown: (surface = 'workspace') =>
      store.getCanonicalSnapshot().surfaces[surface]?.committed.map(locationTextOf).join(' '),
  };
}
