import type { PluginSkill } from './botContents.ts';

export type ReviewStatus = 'pending' | 'approved' | 'rejected';

export type ReviewChange =
  | { kind: 'memory'; action: 'write' | 'forget'; memoryType: string }
  | { kind: 'folderMemory'; action: 'write' | 'forget'; memoryType: string; path: string }
  | { kind: 'skill'; action: 'add' | 'update' | 'remove'; name: string }
  | { kind: 'other' };

/** A change to a team Bot's memories or skills that somebody has proposed. */
export interface ReviewItem {
  itemId: string;
  status: ReviewStatus;
  createdAtMs: number;
  proposedByUserId: number;
  reviewedAtMs: number | null;
  reviewedByUserId: number | null;
  summary: string;
  change: ReviewChange;
  /** What is proposed, while the item is pending. */
  content: { kind: 'memory'; text: string } | { kind: 'skill'; description: string; body: string } | null;
}

export interface SharedMemories {
  summary: { prose: string; generatedAtMs: number; isStale: boolean } | null;
  learned: { factId: string; text: string; learnedAtMs: number }[];
  skills: PluginSkill[];
  memoryCount: number;
}

export interface AnalyticsUser {
  userId: number;
  displayName: string;
  userTurns: number;
  minutesSaved: number;
  isExternal: boolean;
  activeDays: number;
}

export interface BotAnalytics {
  /** Oldest first. */
  days: {
    day: string;
    userTurns: number;
    minutesSaved: number;
    activeUsers: number;
    trailingSevenDayActiveUsers: number;
  }[];
  topUsers: AnalyticsUser[];
  topUsersByWindow: { windowDays: number; topUsers: AnalyticsUser[] }[];
  minutesSavedMeasured: boolean;
  totalMinutesSaved: number;
  minutesSavedBeforeWindow: number;
  weeklyActiveUsers: number;
}
