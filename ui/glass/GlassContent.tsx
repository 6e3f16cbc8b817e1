/** Content above which glass floats. Give its reference to `GlassTarget` around that glass. */
export { BlurTarget as GlassContent } from '@/platform/screen/blur';
