/*
 * Draws the same set of icons at sizes 20, 32 and 56, one exhibit for each size. Names from both
 * lists pass through `iconName` before they reach `Icon`, and `RubyIcon`, a component of its own,
 * closes each row.
 */
import { StyleSheet, View } from 'react-native';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { Icon, iconName } from '@/ui/icons/Icon';
import { RubyIcon } from '@/ui/icons/RubyIcon';
import { C } from '@/ui/tokens';

const own = ['biting-lip', 'spark', 'sparkles', 'dice', 'flame', 'check-circle', 'pin', 'pin-off'];
/**
 * Split at single spaces below, so a doubled space would add an empty name.
 */
const fonts =
  'heart message-circle bookmark bookmark-filled chevron-right x cloud cloud-off refresh-cw alert-circle';

export default function Icons() {
  return (
    <Showcase>
      {[20, 32, 56].map((size) => (
        <Exhibit key={size} name={`${size}`} row>
          {[...own, ...fonts.split(' ')].map((name) => (
            <View key={name} style={styles.box}>
              <Icon name={iconName(name)} size={size} color={name === 'flame' ? C.orange : undefined} />
            </View>
          ))}
          <RubyIcon size={size} />
        </Exhibit>
      ))}
    </Showcase>
  );
}

/**
 * The thin frame shows the bounds of each icon, and with them any that sits off centre.
 */
const styles = StyleSheet.create({ box: { borderWidth: StyleSheet.hairlineWidth, borderColor: C.line } });
