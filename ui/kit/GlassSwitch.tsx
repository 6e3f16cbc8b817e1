import { StyleSheet, Switch, type SwitchProps, View } from 'react-native';
import { C } from '@/ui/tokens';

const track = { false: '#5A505B', true: C.action };

export function GlassSwitch(props: SwitchProps) {
  const thumb = props.value ? C.cream : '#C7BBC5';
  return (
    <View style={styles.box}>
      <Switch trackColor={track} thumbColor={thumb} {...browserThumb} {...props} />
    </View>
  );
}

/** A browser's switch asks for the colour that its thumb has when it is on. */
const browserThumb = { activeThumbColor: C.cream };

const styles = StyleSheet.create({ box: { minHeight: 44, justifyContent: 'center' } });
