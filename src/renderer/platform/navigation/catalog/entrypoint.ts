import type { ComponentType, ReactNode } from 'react';
import type { EntrypointDeclaration } from '../declareEntrypoint.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type { LoadModule } from './declarationFiles.ts';
import type { TilesetRoute } from './tilesetOption.ts';

export interface EntrypointViewProps<Params = unknown> {
  link: EntrypointLink<Params>;
  /** Whether the view is a tab of a tileset. */
  isTile: boolean;
}

export interface EntrypointLayoutProps extends EntrypointViewProps {
  /** The child entrypoint that is being shown. */
  activeChild: EntrypointDeclaration | null;
  children: ReactNode;
}

export interface EntrypointErrorViewProps {
  error: unknown;
  failed: 'view' | 'layout';
  retry(): void;
}

/** Each view knows the parameters that its own declaration lets through. */
export type EntrypointViewComponent = ComponentType<EntrypointViewProps<never>>;

type Handlers = Pick<
  EntrypointDeclaration,
  'index' | 'params' | 'preload' | 'resolve' | 'loader' | 'followsParams' | 'viewBoundary'
>;

/** A view of the app, as its folder declares it. */
export interface Entrypoint extends Handlers {
  readonly kind: 'entrypoint';
  readonly id: string;
  readonly feature: string;
  readonly label: string;
  /** The ids from the topmost ancestor down to this one. */
  readonly path: readonly string[];
  readonly surface: string;
  /** The id under which the sizes of its files are watched. */
  readonly budgetId: string;
  availability(deps: object): boolean;
  readonly sourcePath: string;
  readonly handle: EntrypointDeclaration;
  readonly tileset?: boolean | 'route';
  readonly tilesetRoute?: TilesetRoute;
  readonly view: LoadModule<EntrypointViewComponent>;
  readonly layout?: LoadModule<ComponentType<EntrypointLayoutProps>>;
  readonly loading?: ComponentType;
  readonly errorView?: ComponentType<EntrypointErrorViewProps>;
}
