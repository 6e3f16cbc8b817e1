import { Accuracy, getCurrentPositionAsync, requestForegroundPermissionsAsync } from 'expo-location';
import { whileAsked } from './lifecycle';

/** In degrees. */
export type Place = { latitude: number; longitude: number };

/** Asks to know where the device is. False when the person has refused it. */
export async function allowPlace(): Promise<boolean> {
  return (await whileAsked(requestForegroundPermissionsAsync)).granted;
}

export async function currentPlace(): Promise<Place> {
  const { latitude, longitude } = (await getCurrentPositionAsync({ accuracy: Accuracy.Balanced })).coords;
  return { latitude, longitude };
}
