// First of all styles: it declares the order of the layers.
import '../../platform/theme/reset.css';
import '../../platform/theme/tokens.css';
import '../../platform/attachments/fileTiles.css';
import './panel.css';
import { openPanel } from './openPanel.ts';

if (globalThis.desktopMountPanel) openPanel(globalThis.desktopMountPanel);
