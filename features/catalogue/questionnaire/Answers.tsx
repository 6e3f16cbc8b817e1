import { StyleSheet, View } from 'react-native';
import { displayPersonName } from '@/domain/pair/persons';
import { myNuancesQuestions, withoutAdultOptions } from '@/domain/questionnaire/questionnaire';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  /** By question, as are those of the partner. */
  own: readonly (string | undefined)[];
  partner: readonly (string | undefined)[];
  partnerName: string;
  /** One of the two partners is known to be a minor. */
  withMinor: boolean;
};

/** Every question with what each of the two has said. */
export function Answers({ own, partner, partnerName, withMinor }: Props) {
  return myNuancesQuestions.map(({ id, prompt }, index) => (
    <Card key={id} style={styles.question}>
      <Txt role="heading" size={18} weight="serif">
        {prompt}
      </Txt>
      <Said name="Ты" text={own[index]} withMinor={withMinor} />
      <Said name={displayPersonName(partnerName)} text={partner[index]} withMinor={withMinor} />
    </Card>
  ));
}

function Said({ name, text, withMinor }: { name: string; text?: string; withMinor: boolean }) {
  return (
    <View>
      <Txt size={12} color={C.muted}>
        {name}
      </Txt>
      <Txt size={15} color={text ? C.ink : C.muted}>
        {text ? (withMinor ? withoutAdultOptions(text) : text) : 'Ждём ответ'}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({ question: { gap: 12, padding: 18 } });
