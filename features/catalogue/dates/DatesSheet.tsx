import { type DateIdea, dates } from '@/domain/activities/texts/builtInDates';
import { dayStamp } from '@/domain/base/localTime';
import type { SharedEvent } from '@/domain/records/calendar';
import { DatePlanSheet } from '@/features/activities/dates/DatePlanSheet';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { plannedEvent } from '@/features/activities/scenarios/catalogueSession';
import { usePlace } from '@/platform/views/coveringWindows';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { DateIdeaDetails } from './DateIdeaDetails';
import { DateIdeaList } from './DateIdeaList';

type Props = {
  /** The idea to show. "all", or an idea that no longer exists, shows the list. Without an id the sheet is closed. */
  id?: string | null;
  onClose: () => void;
  /** The idea has been proposed to the partner. */
  onChosen: () => void;
  /** Called when an idea in the list is pressed. Without it, this sheet shows the idea's details itself. */
  onBrowse?: (id: string) => void;
  /** The navigation of the activity browser, if this screen is one of its cards. */
  browsing?: CardNavigation;
};

/** The date ideas that come with the application. */
export function DatesSheet(props: Props) {
  return props.id ? <OpenDates key={props.id} {...props} /> : null;
}

function OpenDates({ id, onClose, onChosen, onBrowse, browsing }: Props) {
  const { dispatch } = useApp();
  const [pressed, setPressed] = usePlace<string | undefined>('date idea', undefined);
  const [planned, setPlanned] = usePlace<SharedEvent | undefined>(`plan of ${id}`, undefined);
  const asked = dates.find((idea) => idea.id === id);
  const idea = asked ?? dates.find((each) => each.id === pressed);

  const choose = ({ id: dateId, title }: DateIdea) => {
    dispatch({ type: 'INVITE', dateId, title });
    onChosen();
  };
  return (
    <>
      {!asked && (
        <ActivitySheet standard title="Свидания" onClose={onClose}>
          <DateIdeaList onOpen={onBrowse ?? setPressed} />
        </ActivitySheet>
      )}
      {idea && (
        <ActivitySheet
          independent={!asked}
          navigation={browsing}
          materialTitle={idea.title}
          materialText={idea.description}
          favorite={{ kind: 'date', id: idea.id }}
          onClose={asked ? onClose : () => setPressed(undefined)}
        >
          <DateIdeaDetails
            idea={idea}
            onChoose={() => choose(idea)}
            onPlan={() => setPlanned(plannedEvent(idea, uid(), dayStamp(), 'date'))}
          />
        </ActivitySheet>
      )}
      {planned && <DatePlanSheet planned={planned} onClose={() => setPlanned(undefined)} />}
    </>
  );
}
