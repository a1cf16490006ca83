import { frameMessage, MOST_STATE_CHARACTERS } from '../../foundation/frames/visualizationFrame.ts';
import { createDelayPolicy } from '../../foundation/timing/delay.ts';

const saving = createDelayPolicy({ name: 'visualization-state', delayMs: 250 });

function textOf(value: unknown): string | undefined {
  try {
    return JSON.stringify(value);
  } catch {
    return undefined;
  }
}

/** Lets a visualization keep a little, such as what the user has picked. */
export function createStateSaver(): (value: unknown) => void {
  let pending: string | null = null;
  const flush = () => {
    parent.postMessage({ type: frameMessage('state'), state: pending }, '*');
    pending = null;
  };
  return (value) => {
    const text = textOf(value);
    if (text === undefined) return console.error('TambViz.setState takes a JSON-serializable value.');
    if (text.length > MOST_STATE_CHARACTERS)
      return console.error(
        `TambViz.setState refused ${text.length} characters of JSON. The limit is ${MOST_STATE_CHARACTERS}.`,
      );
    if (pending === null) saving.arm(flush);
    pending = text;
  };
}
