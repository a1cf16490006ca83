export { McpAppEntryView as default } from '../../../mcp-apps/McpAppEntryView.tsx';
