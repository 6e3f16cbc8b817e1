import { StyleSheet, View } from 'react-native';
import { displayPersonName } from '@/domain/pair/persons';
import {
  myNuancesAnswerText,
  myNuancesQuestions,
  withoutAdultOptions,
} from '@/domain/questionnaire/questionnaire';
import type { MyNuances } from '@/domain/records/preferences';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Gender = string | null | undefined;

type Props = {
  profile: MyNuances;
  gender: Gender;
  partner?: MyNuances;
  partnerName: string;
  partnerGender: Gender;
  /** One of the two partners is known to be a minor. */
  withMinor: boolean;
};

/** Every question with what each of the two has said. */
export function Answers({ profile, gender, partner, partnerName, partnerGender, withMinor }: Props) {
  return myNuancesQuestions.map(({ id, prompt }, index) => (
    <Card key={id} style={styles.question}>
      <Txt role="heading" size={18} weight="serif">
        {prompt}
      </Txt>
      <Said name="Ты" nuances={profile} {...{ index, gender, withMinor }} />
      <Said
        name={displayPersonName(partnerName)}
        nuances={partner}
        gender={partnerGender}
        {...{ index, withMinor }}
      />
    </Card>
  ));
}

type SaidProps = Pick<Props, 'gender' | 'withMinor'> & { name: string; nuances?: MyNuances; index: number };

function Said({ name, nuances, index, gender, withMinor }: SaidProps) {
  const answer = nuances?.answers[index];
  const text = answer && myNuancesAnswerText(answer, index, gender);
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
