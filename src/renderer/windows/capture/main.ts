// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import './capture.css';
import { openOverlay } from './openOverlay.ts';

if (globalThis.desktopMountCaptureOverlay) openOverlay(globalThis.desktopMountCaptureOverlay);
