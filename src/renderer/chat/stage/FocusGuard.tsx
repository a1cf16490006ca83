import { stageMarkers } from './markers.ts';
import './stage.css';

/**
 * Placed before and after a stage's content, to catch a Tab that the page can't see, such as one from inside a frame.
 */
export const FocusGuard = () => <span tabIndex={0} {...{ [stageMarkers.focusGuard]: '' }} />;
