import type { Operation } from '../brenta';

export const aiStatus: Operation = async ({ services }) => ({
  configured: services.settings.aiSelections,
  explanations: true,
});
