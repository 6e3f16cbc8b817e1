import type { Operation } from '@/server/functions/operation';

export const aiStatus: Operation<'ai_status'> = async ({ services }) => ({
  configured: services.settings.aiSelections,
  explanations: services.settings.aiExplanations === true,
});
