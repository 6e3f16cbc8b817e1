/** Content that shows blurred through the glass above it. Give its ref to that glass by the context `GlassTarget`. */
export { BlurTarget as GlassContent } from '@/platform/screen/blur';
