import { stageMarkers } from './markers.ts';
import './stage.css';

/** Stands before and after a stage's content. It catches a Tab that the page can't see, as from inside a frame. */
// LATER(card-stage): used by the stage of a card, and then by that of a page.
export const FocusGuard = () => <span tabIndex={0} {...{ [stageMarkers.focusGuard]: '' }} />;
