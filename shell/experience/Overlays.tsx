import { StyleSheet, View } from 'react-native';
import { useAccount } from '../../cloud/useAccount';
import { countedNoun } from '../../domain/countedNoun';
import { memberName, otherPerson } from '../../domain/persons';
import { useApp } from '../../store/storeContext';
import { GlassBackdrop } from '../../ui/glass/GlassBackdrop';
import { Avatar } from '../../ui/kit/Avatar';
import { Button } from '../../ui/kit/Button';
import { Txt } from '../../ui/kit/Txt';
import { Sheet } from '../../ui/sheet/Sheet';
import { C } from '../../ui/tokens';
import type { MainScreen, MainScreenView, Overlay } from './mainScreen';
import { QuietNote } from './QuietPage';

type Props = { screen: MainScreen; view: MainScreenView };

/** What opens over the tabs. A later one lies above an earlier one. */
export function Overlays({ screen, view }: Props) {
  const { activityPoints } = useApp().state;
  const sheet = (overlay: Overlay) => ({
    full: true,
    visible: view[overlay],
    onClose: () => screen.close(overlay),
    background: <GlassBackdrop />,
  });
  const rubies = countedNoun(activityPoints, 'рубин', 'рубина', 'рубинов');
  return (
    <>
      <Sheet {...sheet('favorites')} title="Избранное">
        <QuietNote
          pose="flirt"
          title="Здесь ещё просторно"
          line="Сюда попадёт всё, к чему захочется вернуться."
        />
      </Sheet>
      <Sheet {...sheet('profile')} title="Профиль">
        <Members />
      </Sheet>
      <Sheet {...sheet('points')} title="Рубины и серия">
        <QuietNote
          pose="hug"
          title={`${activityPoints} ${rubies}`}
          line="Копилка общая. Звенит, когда вы переписываетесь, играете и делитесь настроением."
        />
      </Sheet>
    </>
  );
}

function Members() {
  const { state } = useApp();
  const { snapshot, signOut } = useAccount();
  const own = memberName(state);
  const partner = snapshot?.pair?.connected ? memberName(state, otherPerson(state.activePerson)) : undefined;
  return (
    <View style={styles.members}>
      <View style={styles.avatars}>
        <Avatar name={own} size={88} />
        {partner && (
          <View style={styles.second}>
            <Avatar name={partner} size={88} color={C.lilac} />
          </View>
        )}
      </View>
      <Txt role="heading" size={26} weight="serif" style={styles.names}>
        {partner ? `${own} и ${partner}` : own}
      </Txt>
      <Button title="Выйти из аккаунта" variant="secondary" onPress={signOut} style={styles.leave} />
    </View>
  );
}

const styles = StyleSheet.create({
  members: { alignItems: 'center', paddingTop: 32 },
  avatars: { flexDirection: 'row' },
  /** Lies on the first like one photo on another. */
  second: { marginLeft: -18, borderWidth: 4, borderColor: C.paper, borderRadius: 48, margin: -4 },
  names: { marginTop: 18, textAlign: 'center' },
  leave: { alignSelf: 'stretch', marginTop: 40 },
});
