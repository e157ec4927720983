/**
 * Words for the sync screen, one text per line, with English before the bar and German after it. A
 * marker such as "%1" or "%2" stands in both halves, since the number belongs in either language.
 * One change and several have separate lines because the German verb differs too: "wartet" against
 * "warten".
 */
export default `
Showing|Anzeige
All Types|Alles
Receive|Empfangen
Received|Empfangen
Send All|Alles senden
Send Jobs Only|Nur Aufträge senden
Send Codes Only|Nur Listen senden
Send Resources Only|Nur Ressourcen senden
Send Daily Only|Nur Tagesdaten senden
Send Files Only|Nur Dateien senden
Sync Filters|Was empfangen wird
Date From:|Von:
Date To:|Bis:
Job Number:|Auftragsnummer:
Nothing to Sync|Nichts zu senden
The sync list is empty.|Das Büro hat alles.
%1 change pending|%1 Änderung wartet
%1 changes pending|%1 Änderungen warten
Remove from Device|Vom Gerät entfernen
Remove from list|Von der Liste nehmen
The office will never get these changes.|Das Büro wird diese Änderungen nie erhalten.
Keep|Behalten
Other|Sonstiges
Sync in Progress|Abgleich läuft
Sync Complete|Abgleich beendet
Sync Not Complete|Abgleich unvollständig
File sync failed.|Die Dateien wurden nicht gesendet.
Log Details:|Protokoll:
Cancel Sync|Abgleich abbrechen
Still waiting on this device: changes %1, files %2.|Auf diesem Gerät warten noch: Änderungen %1, Dateien %2.
`;
