/*
 * Tours the tabs and the overlays as one record of visits.
 */
import { overlays } from './visits/overlays';
import { tabs } from './visits/tabs';
import { tour } from './walk';

tour('every tab and every overlay', { ...tabs, ...overlays });
