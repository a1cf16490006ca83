import { Component, type ComponentType, type ErrorInfo, type ReactNode } from 'react';
import type { EntrypointErrorViewProps } from '../catalog/entrypoint.ts';
import { EntrypointErrorView } from './EntrypointErrorView.tsx';

export interface EntrypointErrorBoundaryProps {
  children: ReactNode;
  /** Another key means other content, which gets its own chance. */
  resetKey?: unknown;
  onCaught(error: unknown, componentStack: string | null): void;
  onRetry?(error: unknown): void;
  Fallback?: ComponentType<EntrypointErrorViewProps>;
  failed?: 'view' | 'layout';
}

interface State {
  caught: { error: unknown } | null;
  resetKey: unknown;
}

/** Keeps a failure to the part of the window where it happened, until the user tries again. */
export class EntrypointErrorBoundary extends Component<EntrypointErrorBoundaryProps, State> {
  override state: State = { caught: null, resetKey: this.props.resetKey };

  static getDerivedStateFromError = (error: unknown): Partial<State> => ({ caught: { error } });

  static getDerivedStateFromProps({ resetKey }: EntrypointErrorBoundaryProps, state: State): State | null {
    return Object.is(resetKey, state.resetKey) ? null : { caught: null, resetKey };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    this.props.onCaught(error, componentStack ?? null);
  }

  readonly retry = (): void => {
    this.props.onRetry?.(this.state.caught?.error);
    this.setState({ caught: null });
  };

  override render(): ReactNode {
    const { children, Fallback = EntrypointErrorView, failed = 'view' } = this.props;
    const { caught } = this.state;
    return caught ? <Fallback error={caught.error} failed={failed} retry={this.retry} /> : children;
  }
}
