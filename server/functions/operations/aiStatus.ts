import type { Operation } from '@/server/functions/brenta';

export const aiStatus: Operation = async ({ services }) => ({
  configured: services.settings.aiSelections,
  explanations: true,
});
