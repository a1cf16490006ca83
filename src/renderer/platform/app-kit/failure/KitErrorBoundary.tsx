import { createContext, type ReactNode, useContext } from 'react';
import type { PageBoundary } from '../../../../contracts/host/reportValues.ts';
import { captureError } from '../../errorReports.ts';
import { EntrypointErrorBoundary } from '../../navigation/views/EntrypointErrorBoundary.tsx';
import { noteCaught } from './boundaryReports.ts';
import { type FallbackVariant, fallbacks } from './fallbacks.tsx';

export interface KitErrorBoundaryProps {
  children: ReactNode;
  /** Which part of the page it guards. */
  boundary?: PageBoundary;
  /** What takes the place of the children, unless `fallback` does. */
  variant?: FallbackVariant;
  fallback?: ReactNode;
  /** When this changes, the children are rendered again. */
  resetKey?: unknown;
  captureException?: typeof captureError;
  onCaught?: (error: unknown) => void;
}

const CallersFallback = createContext<ReactNode>(null);
const ShowCallersFallback = () => useContext(CallersFallback);

export function KitErrorBoundary({
  children,
  boundary = 'other',
  variant = 'app',
  fallback,
  resetKey,
  captureException = captureError,
  onCaught,
}: KitErrorBoundaryProps) {
  return (
    <CallersFallback value={fallback}>
      <EntrypointErrorBoundary
        resetKey={resetKey}
        Fallback={fallback === undefined ? fallbacks[variant] : ShowCallersFallback}
        onCaught={(error, componentStack) => {
          captureException(error, { area: boundary, contexts: { react: { componentStack } } });
          noteCaught(boundary, error);
          onCaught?.(error);
        }}
      >
        {children}
      </EntrypointErrorBoundary>
    </CallersFallback>
  );
}
