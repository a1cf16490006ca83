import './pressable.css';

/** Marks whatever answers a press as a button does. */
export const pressMark = { 'data-ui-press': '' };
