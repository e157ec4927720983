/**
 * Supplies the English and German labels for the contents of reports, one pair per line split at
 * the bar. German abbreviations and units such as Nr. and m³ stay equally short.
 */
export default `
Amount Due|Offener Betrag
Item Description|Stück
No.|Nr.
No Images|Keine Bilder
Item checked off successfully|Abgehakt
No Status Set|Noch offen
Item flagged as Missing|Fehlt
Item flagged as Not Collected|Nicht abgeholt
Item flagged as Not Delivered|Nicht geliefert
Org Condition|Zustand bei Abholung
Dest Condition|Zustand bei Lieferung
Current User|Benutzer
App Version|Version der App
App Platform|Betriebssystem
Case|Behälter
Device|Gerät
Vol|Vol.
Completed By|Ausgefüllt von
Feedback|Rückmeldung
Inventory Summary|Umzugsgut im Überblick
M3|m³
CuFt|ft³
C.Ref|Kundenzeichen
`;
