export { VisualizationEntryView as default } from '../../../visualizations/VisualizationEntryView.tsx';
