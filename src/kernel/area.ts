export type Spot = [lat: number, lon: number]

/** Whether a line that leaves the place crosses the border an odd number of times. */
export function isWithin([lat, lon]: Spot, area: Spot[]): boolean {
  return area.reduce((isInside, [lat1, lon1], i) => {
    const [lat2, lon2] = area.at(i - 1) as Spot
    const isCrossed = lat1 > lat !== lat2 > lat && lon < ((lon2 - lon1) * (lat - lat1)) / (lat2 - lat1) + lon1
    return isCrossed ? !isInside : isInside
  }, false)
}
