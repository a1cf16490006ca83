// The frame of a side panel is the pane's.
import './rightPane.css';

export { BackgroundTasksPanel } from '../../tasks/background/BackgroundTasksPanel.tsx';
