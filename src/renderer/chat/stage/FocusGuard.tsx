import { stageMarkers } from './markers.ts';
import './stage.css';

/** Stands before and after a stage's content. It catches a Tab that the page can't see, as from inside a frame. */
export const FocusGuard = () => <span tabIndex={0} {...{ [stageMarkers.focusGuard]: '' }} />;
