import { type ComponentType, createContext } from 'react';
import type { EntrypointErrorViewProps } from '../catalog/entrypoint.ts';
import { EntrypointErrorView } from './EntrypointErrorView.tsx';

/** How a surface shows the failure of a view that has nothing of its own for that. */
export const FailureView = createContext<ComponentType<EntrypointErrorViewProps>>(EntrypointErrorView);
