/** The check-off: English, German. */
export default `
Method|Transportart
Check|Prüfung
Checks|Prüfungen
Checked|Abgehakt
Checked Off|Abgehakt
Unchecked|Nicht abgehakt
Checked By|Geprüft von
Hide|Ausblenden
Show|Einblenden
Grid|Kacheln
Size|Größe
By|Von
When|Wann
of|von
Add Items|Stücke hinzufügen
No Items|Keine Stücke
No Actual Inventory Items match the current search criteria|Kein Stück der Packliste passt zu dieser Auswahl
No Check Off types exist|Es gibt noch keine Prüfung
Add Check Off Type|Prüfung hinzufügen
Edit Type|Prüfung bearbeiten
Delete Type?|Prüfung löschen?
Are you sure you want to delete this Type?|Soll diese Prüfung wirklich gelöscht werden?
No Check Type|Keine Prüfung
You need to Add a Check Type before checking off items|Bitte zuerst eine Prüfung hinzufügen
There are no items to scan|Es gibt keine Stücke zum Scannen
Please Choose a Check|Bitte eine Prüfung wählen
In another check|In einer anderen Prüfung
Item already checked against %1|Das Stück ist schon abgehakt bei %1
This will Update All items in this Checkoff Group.|Das ändert alle Stücke dieser Gruppe.
Proceed|Weiter
%1 items checked off|%1 Stücke abgehakt
%1 items unchecked|Haken bei %1 Stücken entfernt
Unknown Item|Unbekanntes Stück
Edit Unknown Item|Unbekanntes Stück bearbeiten
Erroneous Scan(s)|Fehlerhafte Scans
Item with scanned barcode: %1 does not exist in Current inventory|Das Stück mit dem Barcode %1 steht nicht auf der Packliste
Create as New Item|Als neues Stück anlegen
Do not Check off Item|Nicht abhaken
Item is not assigned to this job. Please double-check your item.|Das Stück gehört nicht zu diesem Auftrag. Bitte noch einmal prüfen.
Set Starting Number?|Erste Nummer
Enter the Starting Number for the Items you are about to Add|Mit welcher Nummer beginnen die neuen Stücke?
Add Checklist Items?|Stücke hinzufügen?
Enter Number of Items you would like to Add|Wie viele Stücke kommen dazu?
The last items could not be saved. Please check them off again.|Die letzten Stücke wurden nicht gespeichert. Bitte noch einmal abhaken.
`;
