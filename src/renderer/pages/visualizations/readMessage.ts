import {
  frameMessage,
  MOST_BOUNDS_PX,
  MOST_MESSAGE_CHARACTERS,
  MOST_STACK_CHARACTERS,
  MOST_STATE_CHARACTERS,
} from '../../../foundation/frames/visualizationFrame.ts';
import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { type FrameWheel, readFrameWheel } from '../../platform/content-frame/frameWheel.ts';

const ERROR_KINDS = ['exception', 'rejection', 'console'] as const;

export interface VisualizationError {
  kind: (typeof ERROR_KINDS)[number];
  message: string;
  stack?: string;
}

export type VisualizationFrameMessage =
  | { kind: 'height'; contentHeightPx: number }
  | ({ kind: 'wheel' } & FrameWheel)
  | { kind: 'engaged' }
  | { kind: 'hover' }
  | { kind: 'escape' }
  | { kind: 'webgl-missing' }
  | { kind: 'error'; error: VisualizationError }
  | { kind: 'state'; state: string };

const isNumber = (value: unknown): value is number => typeof value === 'number' && Number.isFinite(value);

function errorOf(value: unknown): VisualizationError | null {
  if (!isUnknownRecord(value) || !isOneOf(ERROR_KINDS, value.kind) || typeof value.message !== 'string')
    return null;
  const { kind, message, stack } = value;
  return {
    kind,
    message: message.slice(0, MOST_MESSAGE_CHARACTERS),
    ...(typeof stack === 'string' && stack && { stack: stack.slice(0, MOST_STACK_CHARACTERS) }),
  };
}

/** Null for whatever isn't such a message. The caller has made sure that it came from the visualization's frame. */
export function parseVisualizationFrameMessage(value: unknown): VisualizationFrameMessage | null {
  if (!isUnknownRecord(value)) return null;
  switch (value.type) {
    case frameMessage('height'): {
      const { contentHeightPx } = value;
      const isHeight = isNumber(contentHeightPx) && contentHeightPx >= 0 && contentHeightPx <= MOST_BOUNDS_PX;
      return isHeight ? { kind: 'height', contentHeightPx } : null;
    }
    case frameMessage('wheel'):
      return { kind: 'wheel', ...readFrameWheel(value) };
    case frameMessage('engaged'):
      return { kind: 'engaged' };
    case frameMessage('hover'):
      return { kind: 'hover' };
    case frameMessage('escape'):
      return { kind: 'escape' };
    case frameMessage('webgl-missing'):
      return { kind: 'webgl-missing' };
    case frameMessage('error'): {
      const error = errorOf(value.error);
      return error && { kind: 'error', error };
    }
    case frameMessage('state'): {
      const { state } = value;
      return typeof state === 'string' && state.length <= MOST_STATE_CHARACTERS
        ? { kind: 'state', state }
        : null;
    }
    default:
      return null;
  }
}
