/**
 * The values that the pages put into their reports. The host refuses a report that holds any other, so whoever
 * reports something new adds its value here first.
 */

// Conversations
export const SESSION_LABELS = ['default', 'viewer', 'other'] as const;
export const AGENT_LOAD_OUTCOMES = ['ready', 'failed', 'superseded'] as const;
export const HARNESSES = ['box', 'temporal'] as const;
export const HIDDEN_ROW_REASONS = ['install', 'delta', 'older-page'] as const;
export const RESYNC_OUTCOMES = ['covered', 'superseded', 'abandoned'] as const;
export const JOURNAL_PHASES = ['queued', 'flushed', 'accepted-awaiting-echo'] as const;
export const JOURNAL_RESTORE_OUTCOMES = ['retired', 'not-found', 'uncertain', 'parked', 'failed'] as const;
export const CLIENT_RESTORE_OUTCOMES = ['failed', 'stuck'] as const;
export const CLIENT_RESTORE_STAGES = ['none', 'identity', 'reset', 'slices', 'port', 'connect'] as const;

// Code and diagrams
export const CODE_SURFACES = ['message', 'card', 'file', 'document', 'diff'] as const;
export const CODE_TOKENIZERS = ['highlights', 'plain'] as const;
export const CODE_LANGUAGES = [
  'c',
  'cpp',
  'csharp',
  'css',
  'diff',
  'dockerfile',
  'go',
  'graphql',
  'html',
  'java',
  'javascript',
  'json',
  'kotlin',
  'markdown',
  'php',
  'python',
  'ruby',
  'rust',
  'shellscript',
  'sql',
  'swift',
  'terraform',
  'typescript',
  'xml',
  'yaml',
  'other',
] as const;
export const CODE_CHAR_BUCKETS = ['under-500', 'under-2000', 'under-10000', 'under-50000', 'more'] as const;
export const CODE_LINE_BUCKETS = ['under-10', 'under-50', 'under-200', 'under-1000', 'more'] as const;
export const CODE_SAMPLING = [1, 10, 100, 1000] as const;
export const DIAGRAM_ENGINES = ['trelk'] as const;
export const DIAGRAM_TYPES = [
  'flowchart',
  'sequence',
  'class',
  'state',
  'er',
  'gantt',
  'pie',
  'mindmap',
  'timeline',
  'journey',
  'other',
] as const;
export const DIAGRAM_FALLBACKS = [
  'unavailable',
  'unsupported-type',
  'unsupported-syntax',
  'too-large',
] as const;

// Onboarding
export const ONBOARDING_STEPS = [
  'landing',
  'meet',
  'computer-demo',
  'jobs',
  'role',
  'attribution',
  'connect',
  'tools',
  'create',
  'hand-off',
] as const;
export const ONBOARDING_DIRECTIONS = ['forward', 'back'] as const;
export const ONBOARDING_ROLES = [
  'engineering',
  'product',
  'design',
  'marketing',
  'sales',
  'support',
  'operations',
  'finance',
  'people',
  'founder',
  'student',
  'other',
] as const;
export const ATTRIBUTION_SOURCES = [
  'friend-or-colleague',
  'social-media',
  'search',
  'ai-assistant',
  'news-or-blog',
  'video-or-podcast',
  'event',
  'other',
] as const;
export const DAILY_TOOLS = [
  'email',
  'calendar',
  'team-chat',
  'documents',
  'spreadsheets',
  'issue-tracker',
  'code',
  'design',
  'crm',
  'support-desk',
] as const;

// Updates, usage and invites
export const UPDATE_PROMPT_SURFACES = [
  'footer_pill',
  'blocker',
  'settings',
  'palette',
  'account_menu',
] as const;
export const UPDATE_PROMPT_ACTIONS = [
  'shown',
  'clicked',
  'canceled',
  'requested',
  'not_ready',
  'superseded',
  'no_staged_installer',
  'failed',
] as const;
export const UPDATE_PROMPT_KINDS = ['check', 'progress', 'ready', 'error'] as const;
export const USAGE_WARNING_ACTIONS = ['shown', 'dismissed', 'clicked'] as const;
export const REFERRAL_PAGE_REASONS = ['eligible', 'ineligible', 'unavailable'] as const;
export const REFERRAL_SHARE_CHANNELS = ['copy', 'zell'] as const;
/** Why a transcript was read that both the server and the box have. */
export const TRANSCRIPT_READ_REASONS = ['open', 'background', 'reread', 'reconnect'] as const;
/** The parts of a page that can fail by themselves. */
export const PAGE_BOUNDARIES = [
  'app',
  'window',
  'view',
  'overlay',
  'pane',
  'card',
  'message',
  'trelk',
  'other',
] as const;
export type PageBoundary = (typeof PAGE_BOUNDARIES)[number];

/** Pictures of the steps that the service suggests for a Bot. */
export const SUGGESTION_ICONS = [
  'calendar',
  'chart',
  'chat',
  'code',
  'document',
  'mail',
  'search',
  'sparkle',
  'task',
] as const;
